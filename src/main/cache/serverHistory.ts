/** Where a server stood when it answered, such as "f3a9c1d2.57": the change within one of its runs. */

const read = (place: string): [run: string, change: number] => {
  const [run = '', change] = place.split('.');
  return [run, Number(change)];
};

export const isSameRun = (one: string | null, other: string): boolean =>
  one !== null && read(one)[0] === read(other)[0];

/** Answers may arrive in another order than they were given. */
export const isOutdated = (told: string, known: string | null): boolean =>
  known !== null && isSameRun(known, told) && read(told)[1] < read(known)[1];

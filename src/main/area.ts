/**
 * A feature of the main process, as the program's start and end see it. An area is given what it needs and
 * imports nothing of the shell; `areas.ts` lists them all.
 */
import type { SessionProfile, WatcherToggle } from '#shared/records.ts';
import type { RequestHandlers, SendHandlers } from './handlers.ts';
import { logger } from './log.ts';
import { runSteps } from './runSteps.ts';

export interface Area {
  requests?: Partial<RequestHandlers>;
  sends?: Partial<SendHandlers>;
  /** This is the one program of the user that runs, and the shell is ready. */
  started?(): void;
  /** The account that the dashboard shows, each time it hands it over; empty when nobody is signed in. */
  profileChanged?(profile: SessionProfile): void;
  /** Expansion was switched on (again, when a setting changed) or off. */
  switched?(toggle: WatcherToggle): void;
  /** The program ends: let go of keys, timers and processes. */
  stop?(): void;
}

type Areas = Record<string, Area>;
type Every<Union> = (Union extends unknown ? (one: Union) => void : never) extends (all: infer All) => void
  ? All
  : never;
/** What all areas together answer, by name, so that a message that nobody answers does not compile. */
type Answers<All extends Areas, Part extends 'requests' | 'sends'> = Every<
  { [Name in keyof All]: All[Name] extends Record<Part, infer Handlers> ? Handlers : object }[keyof All]
>;

const log = logger('areas');

/** One area that fails at something doesn't keep the others from it. */
const tell = (areas: Areas, what: (area: Area) => unknown): void =>
  runSteps(log, Object.fromEntries(Object.entries(areas).map(([name, area]) => [name, () => what(area)])));

export const asOne = <All extends Areas>(areas: All) => ({
  requests: Object.assign({}, ...Object.values(areas).map(({ requests }) => requests)) as Answers<
    All,
    'requests'
  >,
  sends: Object.assign({}, ...Object.values(areas).map(({ sends }) => sends)) as Answers<All, 'sends'>,
  started: () => tell(areas, (area) => area.started?.()),
  profileChanged: (profile: SessionProfile) => tell(areas, (area) => area.profileChanged?.(profile)),
  switched: (toggle: WatcherToggle) => tell(areas, (area) => area.switched?.(toggle)),
  stop: () => tell(areas, (area) => area.stop?.()),
});

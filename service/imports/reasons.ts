/** Why a row of a file can't become a snippet. The windows have a text for each. */
export type Reason =
  | 'triggerHasWhitespace'
  | 'triggerTooLong'
  | 'triggerNotTypeable'
  | 'triggerMissing'
  | 'triggerIsPattern'
  | 'triggerNeedsSigns'
  | 'valueEmpty'
  | 'valuePlaceholderOnly'
  | 'valueNotText'
  | 'valueTooLong'
  | 'valueNoCounterpart'
  | 'choicesInvalid'
  | 'other';

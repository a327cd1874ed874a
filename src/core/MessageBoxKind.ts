/** Kinds of message boxes: their buttons, and how long a ticked "do not ask again" is kept. */
export enum MessageBoxKind {
  /** Can be hidden until the connection ends. */
  HIDEABLE_QUESTION,
  QUESTION,
  /** Has only one button. */
  NOTICE,
  QUESTION_HIDEABLE_TODAY,
}

/** State of a mail's rewards. */
export enum Attachment {
  NONE,
  CLAIMED,
  WAITING,
  EXPIRED,
}

/** Texts that float above a fighting march: values of `kind` in the event `RMAP_SHOW_FLOATING_TEXT`. */
export enum FloatingText {
  RESULT,
  FIGHT_BEGINS,
  FIGHT_CONTINUES,
}

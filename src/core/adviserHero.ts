/** Id of the hero who advises the player in the dialog `GUIDE_DIALOG_TALK`. */
export const ADVISER_HERO = 1019;

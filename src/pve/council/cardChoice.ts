import { FBInteriorLogic } from './FBInteriorLogic';
import { FBInteriorID } from './interiorRules';

/**
 * Position of a "1" or "0" in the settings of the hero trials: whether a sweep turns over all reward cards, not only the
 * free ones.
 */
export const ALL_CARDS_FIELD = 2;
/** Position of a "1" or "0" in the same settings: whether this choice is used without asking the player again. */
const DO_NOT_ASK_FIELD = 3;
const { SCDB: HERO_TRIALS } = FBInteriorID;

/** The player's last choice about the reward cards that he gets for sweeps of the hero trials. */
export function lastCardChoice(): { turnsAll: boolean; doesNotAskAgain: boolean } {
  const settings = FBInteriorLogic.settingsOf(HERO_TRIALS);
  return { turnsAll: settings[ALL_CARDS_FIELD] === '1', doesNotAskAgain: settings[DO_NOT_ASK_FIELD] === '1' };
}

/** Whether sweeps turn over all reward cards without asking the player. */
export function turnsAllCards(): boolean {
  const { turnsAll, doesNotAskAgain } = lastCardChoice();
  return turnsAll && doesNotAskAgain;
}

export function saveCardChoice(turnsAll: boolean, doesNotAskAgain: boolean): void {
  FBInteriorLogic.setSetting(HERO_TRIALS, ALL_CARDS_FIELD, Number(turnsAll));
  FBInteriorLogic.setSetting(HERO_TRIALS, DO_NOT_ASK_FIELD, Number(doesNotAskAgain));
}

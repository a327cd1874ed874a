import { GameConfig } from '../core/GameConfig';
import { hostPage } from '../core/hostPage';

/** Texts that the host page provides for the start of the game, in its order. */
export enum StartText {
  STARTING,
  LOADING_FONTS,
  LOADING_TABLES,
  LOADING_SCREENS,
  LOADING_UPDATE,
  APPLYING_UPDATE,
  FAILED,
}

/** Returns a text for the start of the game in the player's language, or an empty text if the host page has none. */
export function startText(index: StartText): string {
  return hostPage.gameInitPromptText?.[GameConfig.language]?.[index] ?? '';
}

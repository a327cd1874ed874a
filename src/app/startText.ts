import { GameConfig } from '../core/GameConfig';
import { hostPage } from '../core/hostPage';

/**
 * Text number `index` that the host page provides for the start of the game, in the player's language. Empty if there
 * is none.
 */
export function startText(index: number): string {
  return hostPage.gameInitPromptText?.[GameConfig.language]?.[index] ?? '';
}

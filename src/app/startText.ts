import { GameConfig } from '../core/GameConfig';
import { hostPage } from '../core/hostPage';

/** What the page wants said at a step of the start. */
export function startText(index: number): string {
  return hostPage.gameInitPromptText?.[GameConfig.language]?.[index] ?? '';
}

import { GameConfig } from '../core/GameConfig';
import { hostPage } from '../core/hostPage';

/** Text that the page provides for a step of the start. */
export function startText(index: number): string {
  return hostPage.gameInitPromptText?.[GameConfig.language]?.[index] ?? '';
}

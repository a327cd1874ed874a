import { GameConfig } from '../core/GameConfig';
import { hostPage } from '../core/hostPage';

/** Text that the page provides for step `index` of the start; empty if there is none. */
export function startText(index: number): string {
  return hostPage.gameInitPromptText?.[GameConfig.language]?.[index] ?? '';
}

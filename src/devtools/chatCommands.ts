import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { timer } from '../engine/Timers';
import { PlayerHeadLogic } from '../player/PlayerHeadLogic';

const ALL_MESSAGES = 3;
const UPGRADE = 'testupgrade';

const openTools = () => openPanel(PanelManageIdx.DEBUG_DEBUG_MSG);
const hideTools = () => ManageBasis.PanelManage.hidePanel(PanelManageIdx.DEBUG_DEBUG_MSG);

/** In lower case. */
const COMMANDS: Record<string, () => unknown> = {
  kv5: () => (timer.scale = 1),
  kv4: () => GameEventManager.event(GameEventType.RMAP_BOSS_APPEARS_ANI),
  kv3: () => openPanel(PanelManageIdx.COMMON_WELL_COMMENT, { tab: 0 }),
  kv1: openTools,
  lhx1: hideTools,
};
const EXACT: Record<string, () => unknown> = { RAISE_VEIL: openTools, LOWER_VEILS: hideTools };

/** What developers type into the chat; false for a text that is to be sent. */
export function runChatCommand(text: string): boolean {
  if (GameConfig.debugMsg !== ALL_MESSAGES || GameConfig.isUseSdk !== 0) return false;
  const word = text.toLowerCase();
  const command = Object.hasOwn(EXACT, text) ? EXACT[text] : Object.hasOwn(COMMANDS, word) ? COMMANDS[word] : null;
  if (command) {
    command();
  } else if (word.includes(UPGRADE)) {
    const [, again, version1, version2, temporary] = text.split('_');
    PlayerHeadLogic.testUpgrade(again === '1', version1, version2, temporary === '1');
  } else {
    return false;
  }
  return true;
}

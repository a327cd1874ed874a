import { hideFrameStatistics, showFrameStatistics } from '../core/frameStatistics';
import { GameConfig } from '../core/GameConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import { timer } from '../engine/Timers';
import { TableUpdates } from '../player/TableUpdates';

const COMMANDS_MODE = 3;
const MS_UNTIL_JOINING = 4000;
const UPGRADE_COMMAND = 'testupgrade';

const openTools = () => openPanel(PanelManageIdx.DEBUG_DEBUG_MSG);
const hideTools = () => ManageBasis.PanelManage.hidePanel(PanelManageIdx.DEBUG_DEBUG_MSG);

/** Starts the tutorial's city war; the player's group joins it a little later. */
function showCityWar(): void {
  const { charName, playerUid } = ManageBasis.CharData;
  void ManageBasis.classes.CityWarSim?.initSim().then(
    (sim) =>
      sim &&
      timer.once(MS_UNTIL_JOINING, sim, sim.addUser, [SysGameConfig.GUIDE_CITYWARD_HEROTEAM_ID, charName, playerUid]),
  );
}

/** Chat commands that may be typed in upper or lower case. The keys are in lower case. */
const COMMANDS: Record<string, () => unknown> = {
  kv5: () => (timer.scale = 1),
  kv4: () => GameEventManager.event(GameEventType.RMAP_BOSS_APPEARS_ANI),
  kv3: () => openPanel(PanelManageIdx.COMMON_WELL_COMMENT, { tab: 0 }),
  kv2: showFrameStatistics,
  kv1: openTools,
  lhx2: hideFrameStatistics,
  lhx1: hideTools,
  trm: showCityWar,
  town_run_moc: showCityWar,
};
const EXACT_COMMANDS: Record<string, () => unknown> = {
  RAISE_VEIL: openTools,
  LOWER_VEILS: hideTools,
  LIFT_TKR: showFrameStatistics,
  DROP_TKRS: hideFrameStatistics,
};

function commandOf(text: string): (() => unknown) | null {
  if (Object.hasOwn(EXACT_COMMANDS, text)) return EXACT_COMMANDS[text];
  const word = text.toLowerCase();
  return Object.hasOwn(COMMANDS, word) ? COMMANDS[word] : null;
}

/** Runs a command typed into the chat. Returns false for a normal chat message. */
export function runChatCommand(text: string): boolean {
  const areAllowed = GameConfig.debugMsg === COMMANDS_MODE && GameConfig.isUseSdk === 0;
  if (!areAllowed) return false;
  const command = commandOf(text);
  if (command) {
    command();
  } else if (text.toLowerCase().includes(UPGRADE_COMMAND)) {
    // The text is, for example, "testUpgrade_1_12_13_0".
    const [, again, version1, version2, temporary] = text.split('_');
    TableUpdates.testUpgrade(again === '1', version1, version2, temporary === '1');
  } else {
    return false;
  }
  return true;
}

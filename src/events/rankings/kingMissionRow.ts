import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { ManageBasis } from '../../core/ManageBasis';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { KingMissionLogic } from '../KingMissionLogic';
import { KingMissionAsk } from '../kingMissionRules';
import { type KingMission, KingMissions } from '../KingMissions';

/** State of a mission in the list. The values are those of the row's UI controller `c_state`. */
enum MissionState {
  RUNS,
  CLAIMED,
  CLAIMABLE,
}

const BUTTON_TEXTS = {
  [MissionState.RUNS]: Text.GO,
  [MissionState.CLAIMED]: Text.CLAIMED,
  [MissionState.CLAIMABLE]: Text.CLAIM,
} as const;

/** Shows a mission with its progress and its reward. `window` is the window that lists it. */
export function drawTask(
  row: UiOf<'AcEvent/king_task'>,
  mission: KingMission,
  { progress, goal, isReached }: { progress: number; goal: number; isReached: boolean },
  window: ComponentBasis,
): void {
  const { id, desc, Rewards } = mission;
  const unclaimedState = isReached ? MissionState.CLAIMABLE : MissionState.RUNS;
  const state = KingMissions.isReceived(id) ? MissionState.CLAIMED : unclaimedState;
  row.name = `mission_${id}`;
  row.setPage('c_state', state);
  // The table's text contains the goal, and `{s1}` for the progress.
  row.getChild('text_des').text = desc.replace('{s1}', String(Math.min(progress, goal)));
  const bar = row.getChild('bar_progress');
  bar.max = goal;
  bar.value = Math.min(progress, goal);
  fillRewards(row.getChild('lst_rewards'), Rewards);
  drawTaskButton(row.getChild('btn_OK'), mission, state, window);
}

/** The button claims the reward or, before the goal is reached, leads to where the player can work on the mission. */
function drawTaskButton(
  button: UiOf<'Common/btn_gold'>,
  { id, pl_id: jumpId, pl_param: jumpParameter }: KingMission,
  state: MissionState,
  window: ComponentBasis,
): void {
  button.text = TemplateReader.getLanguageById(BUTTON_TEXTS[state]);
  button.enabled = state !== MissionState.CLAIMED;
  button.showRedPoint(state === MissionState.CLAIMABLE);
  button.offAll(button);
  button.onClick(button, () => {
    if (state === MissionState.CLAIMABLE) KingMissionLogic.sendGetInfo(KingMissionAsk.CLAIM, id);
    else ManageBasis.PanelManage.Jump(jumpId, jumpParameter, window);
  });
}

import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import { showRewards } from '../ui/widgets/showRewards';

// Rewards that the player claims in a season (contest of four servers). The server names a claim by a text: "ach_10101"
// for an achievement, "mis_3" for the third group of missions.

/** Shows the rewards that the player has just claimed. */
export function showClaims(claims: readonly string[]): void {
  for (const claim of claims) {
    const row = rowOf(claim);
    if (row) showRewards(row.rewards);
    GameEventManager.event(GameEventType.FOURWAR_WGBY_GET_REWARDS);
  }
}

/** The table row with the reward of a claim. */
function rowOf(claim: string) {
  const [kind, id] = claim.split('_');
  if (kind === 'ach') return TemplateReader.getTemplateById(TemplateReader.CROSSS_ACHIEVE, id);
  // The reward of a group is in the row of its first mission, such as 301.
  const firstMission = Number(id) * 100 + 1;
  return TemplateReader.getTemplateArray(TemplateReader.CROSSS_MISSION).find(
    ({ missionid }) => missionid === firstMission,
  );
}

import { ComFunConfig } from '../core/ComFunConfig';
import { num } from '../core/num';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';
import { FlagOf, showServerFlag } from '../pvp/season/serverFlag';
import { medalPage, placeNumber } from '../ui/widgets/medals';
import { fillRewards } from '../ui/widgets/rewardStrip';

export type PlaceRow = UiOf<'Rise/cross_place'>;

const SCORE_TEXT = 105740;
/** Kind of ranking to which a row belongs. The values are those of the row's UI controller `c_style`. */
export enum PlaceOf {
  SERVER,
  PLAYER,
  DUEL,
}
/** What a row of a ranking shows. The values are those of the row's UI controller `c_data`. */
export enum PlaceLook {
  ENTRY,
  NOBODY,
  /** The player is in the ranking, but his rank is too low for a reward. */
  NO_REWARD,
  UNRANKED,
}

/** Text of a score. A negative score arrives as a huge positive number, and is shown as 0. */
export function scoreText(value: number | bigint): string {
  const score = num(BigInt.asIntN(64, BigInt(value)));
  return TemplateReader.getLanguageById2(SCORE_TEXT, ComFunConfig.frameValue2(Math.max(0, score)));
}

/**
 * Draws a rank with its rewards, still without a holder. `rewardType` selects the rows in the table of rewards; 0 for no
 * rewards.
 */
export function drawPlace(row: PlaceRow, kind: PlaceOf, rank: number, rewardType: number): void {
  row.setPage('c_style', kind);
  row.setPage('c_rank', medalPage(rank));
  row.setPage('c_data', PlaceLook.NOBODY);
  row.setPage('c_personal', false);
  row.getChild('text_rank').text = placeNumber(rank);
  fillRewards(row.getChild('lst_rewards'), TemplateReader.getRankAward(rewardType, rank));
}

/** Draws the server that holds the rank, and its score. */
export function drawServer(row: PlaceRow, serverId: number, value: number | bigint): void {
  const { inst } = CrossServerLogic;
  row.setPage('c_data', PlaceLook.ENTRY);
  row.setPage('c_personal', serverId === inst.getOwnServiceID());
  row.getChild('text_name').text = inst.getServiceName(serverId);
  row.getChild('text_dec').text = scoreText(value);
  showServerFlag(row.getChild('com_legionflag'), inst.getServiceFlatInfo(serverId), FlagOf.SERVER);
}

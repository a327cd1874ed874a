import { canPay } from '../../core/costs';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { LOWEST_RANK } from '../seatRules';

// Ranks of officers. A player rises to the next rank when he has fulfilled its conditions.

type Rank = RowOf<typeof TemplateReader.CITYOFFICERLEVEL>;

/** Key under which the server sends the progress in the conditions of the ranks. */
const RANK_MISSIONS = 'CityOfficerLevel';

/**
 * Url of the icon for an officer rank, which is the fourth field of `head` ("…:…:…:rank"). Empty if that field is
 * missing.
 */
export function rankIconOf(head: string): string {
  const rank = head.split(':')[3];
  const row =
    rank && TemplateReader.getTemplateById(TemplateReader.CITYOFFICERLEVEL, Math.max(Number(rank), LOWEST_RANK));
  return row ? ResConfig.getIconPrestige(row.image) : '';
}

/** Progress in each condition for a rank; undefined until the server has sent it. */
export const rankProgress = (rank: number) => PlayerLogic.funcMissDt[RANK_MISSIONS]?.procs.get(rank)?.units;

/** Whether the player can rise to the next officer rank now. */
export function canRiseInRank(): boolean {
  if (!FunctionManage.inst.IsOpen(FunctionManageIdx.MAP_OFFICER)) return false;
  const nextRank = TemplateReader.getCityOfficerLevelNextTemplateById(CharData.PosLv);
  const conditions = nextRank && rankProgress(nextRank.id);
  if (!conditions) return false;
  const isFulfilled = conditions.every(({ state }) => state === 1);
  return isFulfilled && (!nextRank.cost || canPay(nextRank.cost));
}

/** Shows the icon and the name of a rank. */
export function showRank(label: UiOf<'Reputation/rank'>, { image, name }: Rank): void {
  label.getChild('icon').url = ResConfig.getIconPrestige(image);
  label.getChild('title').text = name;
}

/** Lists the bonuses of a rank, one per line. */
export function fillBonuses(list: UiList, { desc2 }: Rank): void {
  const lines = desc2.split('\n');
  list.itemRenderer = (index: number, item: UiOf<'Reputation/bonus'>) => (item.getChild('title').text = lines[index]);
  list.numItems = lines.length;
}

import { canPay } from '../../core/costs';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';

// Ranks of officers. A player rises to the next rank when he has fulfilled its conditions.

const LOWEST_RANK = 101;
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

import { ComFunConfig } from '../../core/ComFunConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { IN_WINDOW } from '../../legion/legionNames';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { ResouMapData } from '../ResouMapData';
import type { ScoreInfo } from '../ScoreInfo';
import { Family, serverFlag } from '../sides';

/** Number of the group of legions that fights for the throne. */
export const THRONE_GROUP = 1;

/** Pages of the controller `type`, which selects the kind of flag. */
export enum FlagPage {
  FOUR_SERVERS,
  KING,
  NONE,
  SIDE,
}

interface Faction {
  name: string;
  flag: string;
  /** Uid of the legion; 0 if the faction is a server, because the number of a server can equal the uid of a legion. */
  legion: number;
  page: FlagPage;
}

/** Draws a place in the result of a king war: the side that has reached it, and its points. `place`: from 0. */
export function drawPlace(row: UiOf<'AcEvent/dynasty_place'>, place: number, side: ScoreInfo | undefined): void {
  const faction = side ? factionOf(side) : null;
  const isOwnSide = side?.factionUid === ResouMapData.MyFactionUid();
  const slot = row.getChild('com_slot');
  row.setPage('rank', place);
  row.setPage('rankType', isOwnSide);
  row.setPage('c_State', !side);
  slot.setPage('type', faction?.page ?? FlagPage.NONE);
  slot.visible = !!faction;
  row.getChild('textname').text = faction?.name ?? '';
  row.getChild('textpower').text = side ? ComFunConfig.frameValue2(side.ownScore) : '';
  if (faction) LegionLogic.updateLeginFlag(slot, faction.flag, IN_WINDOW, faction.legion);
}

/** Name and flag of a side: a legion, or a server in a war between servers. */
function factionOf({ factionUid: uid }: ScoreInfo): Faction | null {
  const family = ResouMapData.inst.getMapType();
  const isWarOfServers = family > Family.KING_WAR;
  if (!isWarOfServers) {
    const legion = LegionData.getLegionSimpleInfo(uid);
    if (!legion) return null;
    const shortName = ComFunConfig.getFormatName(legion.strIconName, '');
    return { name: `${shortName}\n${legion.strName}`, flag: legion.strFlagInfo, legion: uid, page: FlagPage.SIDE };
  }
  const server = uid;
  const name = CrossServerLogic.inst.getServiceName(server);
  const startArea = [...ResouMapData.getBirthStatus().values()].find(({ factionUid }) => factionUid === server);
  const flag = serverFlag(family, startArea?.id ?? 0, server);
  if (!flag) return null;
  return { name, flag, legion: 0, page: family === Family.SEASON ? FlagPage.SIDE : FlagPage.FOUR_SERVERS };
}

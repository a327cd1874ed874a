import { ComFunConfig } from '../../core/ComFunConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { IN_WINDOW } from '../../legion/legionNames';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { ResouMapData } from '../ResouMapData';
import type { ScoreInfo } from '../ScoreInfo';
import { Family, serverFlag } from '../sides';
import { clearHeroPortrait } from '../../core/heroPortrait';
import { MinisterLogic } from '../../court/MinisterLogic';

// What the window with the result of a king war shows about its sides (`HMapResult`): their places, and the new king

/** Number of the group of legions that fights for the throne. */
export const THRONE_GROUP = 1;

/** Pages of the controller `type`, which selects the kind of flag. */
enum FlagPage {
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

/**
 * Shows the new king: the leader of the legion with the most points in the group that fought for the throne. Without such a
 * legion, the page stays empty.
 */
export function showNewKing(view: UiOf<'AcEvent/Dynasty_end'>): void {
  const [winner] = ResouMapData.getFactionScoreInfoArr(THRONE_GROUP);
  const legion = winner ? LegionData.getLegionSimpleInfo(winner.factionUid) : null;

  // A leader without points is not in the scores.
  const scores = legion ? ResouMapData.ScoreInfoMap.get(legion.nUID)?.get(legion.leaderUid) : null;
  view.getChild('text_king').text = scores?.playerName || legion?.leaderName || '';
  // A king holds an office at court, whose record has his portrait: "portrait:frame".
  const office = legion && MinisterLogic.inst.getMinisterDataByPlayerUID(legion.leaderUid);
  const portrait = scores?.playerIcon || Number(office?.playerHeadInfo.split(':')[0] ?? 0);
  const figure = view.getChild('lod_player');
  if (portrait) ComFunConfig.createHeroSpineAni(figure, null, portrait);
  else clearHeroPortrait(figure);

  view.getChild('text_legion').text = legion ? ComFunConfig.getFormatName(legion.strIconName, legion.strName) : '';
  const flag = view.getChild('btn_legion');
  flag.visible = !!legion;
  if (!legion) return;
  LegionLogic.updateLeginFlag(flag, legion.strFlagInfo, IN_WINDOW, legion.nUID);
  flag.setPage('type', FlagPage.KING);
}

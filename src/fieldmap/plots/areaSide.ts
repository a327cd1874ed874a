import { Text } from '../../core/texts';
import { ComFunConfig } from '../../core/ComFunConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { type ManResClass } from '../elements/ManResClass';
import { ResouMapData } from '../ResouMapData';
import { Family, serverFlag, shownFamily } from '../sides';
import { sideOf } from '../warFlags';

// Finds out which server or legion has a start area of the displayed map. The label of the area shows its name and flag.

const FREE_AREA_TEXT = Text.FREE_AREA;

/** The server or legion that has a start area. */
interface AreaSide {
  name: string;
  /** '' if the area shows no flag. */
  flag: string;
  /** Colour of the side in the king war; missing on the treasure map and for a free area. */
  color?: string;
  /** Uid of the legion; missing if a server has the area. */
  legion?: number;
}

/** Finds who has a start area: a legion if legions fight each other (`Family.KING_WAR`), a server on all other maps. */
export function sideOfArea(area: ManResClass): AreaSide {
  const family = shownFamily();
  if (family === Family.TREASURE) {
    const server = ResouMapData.getServiceIDByAreaId(area.id);
    const serverName = server > 0 && CrossServerLogic.inst.getServiceName(server);
    // Without a server, the area has its own name.
    return { name: serverName || (area.ResTM?.name ?? ''), flag: '' };
  }
  const legionOrServer = ResouMapData.getBirthStatus().get(area.id)?.factionUid;
  if (!legionOrServer) return { name: TemplateReader.getLanguageById(FREE_AREA_TEXT), flag: '' };
  const color = sideOf(legionOrServer)?.color;
  if (family === Family.KING_WAR) {
    const info = LegionData.getLegionSimpleInfo(legionOrServer);
    const name = info ? ComFunConfig.getFormatName(info.strIconName, info.strName) : '';
    return { name, flag: info?.strFlagInfo ?? '', color, legion: legionOrServer };
  }
  const server = legionOrServer;
  return { name: CrossServerLogic.inst.getServiceName(server), flag: serverFlag(family, area.id, server), color };
}

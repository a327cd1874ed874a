import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Text } from '../../core/texts';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { IN_WINDOW } from '../../legion/legionNames';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ResConfig } from '../../core/ResConfig';
import { areaRow } from '../elements/elementRows';
import { ResouMapData } from '../ResouMapData';
import { Family, serverFlag } from '../sides';
import { castleIn, sideOf } from '../warFlags';
import type { RMapStartPointData } from './RMapStartPointData';

const HELP_TEXT = 9900029;
const FREE_AREA_TEXT = Text.FREE_AREA;

/** The side that holds a start area. */
interface Holder {
  name: string;
  king?: string;
  flag: string;
  /** Uid of the legion; missing if the side is a server. */
  legion?: number;
}
/** Pages of the controller `c_type`. */
enum HolderPage {
  TREASURE,
  KING_WAR,
  FOUR_SERVERS,
}
/** Page of the controller `type`. */
const ORDINARY_FLAG = 0;

function legionAsHolder(uid: number): Holder | null {
  const legion = uid ? LegionData.getLegionSimpleInfo(uid) : null;
  if (!legion) return null;
  const name = ComFunConfig.getFormatName(legion.strIconName, legion.strName);
  return { name, flag: legion.strFlagInfo, legion: legion.nUID };
}

/** The king of the server that has an area, and his legion. Null if the server has no king. */
function rulerOf(details: RMapStartPointData['ext']): Holder | null {
  if (!details?.factionUid) return null;
  return { name: details.factionName, king: details.playerName, flag: details.factionIconStr };
}

/** Title of an area of the treasure map: the name of the server that has it. */
function treasureTitle(areaName: string, server?: number): string {
  if (server) return CrossServerLogic.inst.getServiceName(server);
  return areaName || TemplateReader.getLanguageById(FREE_AREA_TEXT);
}

function pageOf(mapKind: Family): HolderPage {
  if (mapKind === Family.TREASURE) return HolderPage.TREASURE;
  return mapKind === Family.FOUR_SERVERS ? HolderPage.FOUR_SERVERS : HolderPage.KING_WAR;
}

/** Window with the owner of a start area. */
export class RMapStartPoint extends QF_Window<'Resource/RMapStartPoint'> {
  BirthID = 0;

  constructor() {
    super('Resource/RMapStartPoint', { maskAlpha: 0 });
    const help = this.view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  override onDisplay(record: RMapStartPointData | null = null): boolean {
    super.onDisplay(record);
    if (!ResouMapData.TiledResInt || !record) return false;
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
    this.BirthID = record.birthID;
    this.updata(record);
    return true;
  }

  /** Shows the name of the area and who holds it: a legion in the king war, a server on all other maps. */
  private updata({ ext: details }: RMapStartPointData): void {
    const mapKind = ResouMapData.inst.getMapType();
    const area = ResouMapData.getBirthStatus().get(this.BirthID);
    const areaName = area?.name ?? '';
    const castle = areaRow(this.BirthID, ResouMapData.TiledResInt?.MapType ?? 0)?.pic;
    // Legion or server that fights for the area in a war; 0 if there is none.
    const side = area?.factionUid ?? 0;
    const color = mapKind === Family.TREASURE ? undefined : sideOf(side)?.color;
    const picture = castle ? ResConfig.getResouResTe(castleIn(color, castle)) : '';
    this.view.getChild('com_castle').getChild('lod_castle').url = picture;
    const kingOfServer = rulerOf(details);
    if (mapKind === Family.TREASURE) this.show(treasureTitle(areaName, details?.serverId), kingOfServer, mapKind);
    else if (mapKind === Family.KING_WAR) this.show(areaName, legionAsHolder(side), mapKind);
    else if (side) this.showServer(side, kingOfServer, mapKind);
    else this.show(areaName, kingOfServer, mapKind);
  }

  /** Shows the server that holds the area in a war between servers. The war of four servers also names its king. */
  private showServer(server: number, king: Holder | null, mapKind: Family): void {
    const { inst: servers } = CrossServerLogic;
    const name = servers.getServiceName(server);
    const flag = serverFlag(mapKind, this.BirthID, server);
    if (mapKind === Family.SEASON) this.show(name, flag ? { name, flag } : null, mapKind);
    else this.show(name, king && { ...king, flag, name: servers.asPlayersKnow(king.name) }, mapKind);
  }

  /** Shows the name, king and flag of the holder, or that no legion or no server holds the area. */
  private show(title: string, holder: Holder | null, mapKind: Family): void {
    const { view } = this;
    view.getChild('text_title').text = title;
    view.setPage('c_type', pageOf(mapKind));
    const isFree = !holder;
    // In the king war, legions hold the areas; on all other maps, servers do.
    const isForLegions = mapKind === Family.KING_WAR;
    view.setPage('c_sever', isFree && !isForLegions);
    view.setPage('c_legion', isFree && isForLegions);
    if (holder) this.showHolder(holder);
  }

  private showHolder({ name, king = '', flag, legion }: Holder): void {
    const { view } = this;
    view.getChild('text_kingname').text = king;
    view.getChild('text_nolegion').text = name;
    const flagButton = view.getChild('btn_legion');
    flagButton.setPage('type', ORDINARY_FLAG);
    LegionLogic.updateLeginFlag(flagButton, flag, IN_WINDOW, legion);
  }
}

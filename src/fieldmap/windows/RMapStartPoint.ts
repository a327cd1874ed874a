import { explain } from '../../core/explain';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Text } from '../../core/texts';
import { TemplateReader } from '../../core/TemplateReader';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ResouMapData } from '../ResouMapData';
import { Family, serverFlag } from '../sides';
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

function pageOf(family: Family): HolderPage {
  if (family === Family.TREASURE) return HolderPage.TREASURE;
  return family === Family.FOUR_SERVERS ? HolderPage.FOUR_SERVERS : HolderPage.KING_WAR;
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

  /** Shows the name of the area, and who holds it: a server on the treasure map, a legion or server in the king war. */
  private updata({ ext: details }: RMapStartPointData): void {
    const area = ResouMapData.getBirthStatus().get(this.BirthID);
    const areaName = area?.name ?? '';
    const holderUid = area?.factionUid ?? 0;
    const family = ResouMapData.inst.getMapType();
    // The king of the server that has the area, and his legion. Null if the server has no king.
    const ruler: Holder | null = details?.factionUid
      ? { name: details.factionName, king: details.playerName, flag: details.factionIconStr }
      : null;
    if (family === Family.TREASURE) {
      const title = details?.serverId
        ? CrossServerLogic.inst.getServiceName(details.serverId)
        : areaName || TemplateReader.getLanguageById(FREE_AREA_TEXT);
      this.show(title, ruler, family);
      return;
    }
    if (family === Family.KING_WAR) {
      this.show(areaName, legionAsHolder(holderUid), family);
      return;
    }
    // In wars between servers, `holderUid` is the id of a server.
    if (holderUid) this.showServer(holderUid, ruler, family);
    else this.show(areaName, ruler, family);
  }

  /** Shows the server that holds the area in a war between servers. The war of four servers also names its king. */
  private showServer(server: number, ruler: Holder | null, family: Family): void {
    const { inst: servers } = CrossServerLogic;
    const name = servers.getServiceName(server);
    const flag = serverFlag(family, this.BirthID, server);
    if (family === Family.SEASON) this.show(name, flag ? { name, flag } : null, family);
    else this.show(name, ruler && { ...ruler, flag, name: servers.asPlayersKnow(ruler.name) }, family);
  }

  /** Shows the name, king and flag of the holder, or that nobody holds the area. */
  private show(title: string, holder: Holder | null, family: Family): void {
    const { view } = this;
    const isOfLegions = family === Family.KING_WAR;
    view.getChild('text_title').text = title;
    view.setPage('c_type', pageOf(family));
    view.setPage('c_sever', !holder && !isOfLegions);
    view.setPage('c_legion', !holder && isOfLegions);
    if (!holder) return;
    view.getChild('text_kingname').text = holder.king ?? '';
    view.getChild('text_nolegion').text = holder.name;
    const flag = view.getChild('btn_legion');
    flag.setPage('type', ORDINARY_FLAG);
    LegionLogic.updateLeginFlag(flag, holder.flag, false, holder.legion);
  }
}

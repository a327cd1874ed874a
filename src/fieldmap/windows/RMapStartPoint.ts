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

interface Holder {
  name: string;
  king?: string;
  flag: string;
  legion?: number;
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

  private updata({ ext }: RMapStartPointData): void {
    const family = ResouMapData.inst.getMapType();
    const area = ResouMapData.getBirthStatus().get(this.BirthID);
    const servers = CrossServerLogic.inst;
    const faction = area?.factionUid ?? 0;
    const reported: Holder | null = ext?.factionUid
      ? { name: ext.factionName, king: ext.playerName, flag: ext.factionIconStr }
      : null;
    let title = area?.name ?? '';
    let holder: Holder | null = reported;
    if (family === Family.TREASURE) {
      // An area that no server holds is shown with its own name.
      if (ext?.serverId) title = servers.getServiceName(ext.serverId);
      else title ||= TemplateReader.getLanguageById(FREE_AREA_TEXT);
    } else if (family === Family.KING_WAR) {
      const legion = faction ? LegionData.getLegionSimpleInfo(faction) : null;
      holder = !legion
        ? null
        : {
            name: ComFunConfig.getFormatName(legion.strIconName, legion.strName),
            flag: legion.strFlagInfo,
            legion: legion.nUID,
          };
    } else if (faction) {
      title = servers.getServiceName(faction);
      const flag = serverFlag(family, this.BirthID, faction);
      if (family === Family.SEASON) holder = flag ? { name: title, flag } : null;
      else if (holder) Object.assign(holder, { flag, name: servers.asPlayersKnow(holder.name) });
    }
    this.show(title, holder, family);
  }

  private show(title: string, holder: Holder | null, family: Family): void {
    const { view } = this;
    const isOfLegions = family === Family.KING_WAR;
    view.getChild('text_title').text = title;
    view.setPage('c_type', family === Family.FOUR_SERVERS ? 2 : family === Family.TREASURE ? 0 : 1);
    view.setPage('c_sever', holder || isOfLegions ? 0 : 1);
    view.setPage('c_legion', !holder && isOfLegions);
    if (!holder) return;
    view.getChild('text_kingname').text = holder.king ?? '';
    view.getChild('text_nolegion').text = holder.name;
    const flag = view.getChild('btn_legion');
    flag.setPage('type', 0);
    LegionLogic.updateLeginFlag(flag, holder.flag, false, holder.legion);
  }
}

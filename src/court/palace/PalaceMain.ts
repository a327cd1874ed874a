import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionLogic } from '../../legion/LegionLogic';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CityData } from '../../worldmap/CityData';
import { MinisterLogic } from '../MinisterLogic';
import { kingsLegion } from '../kingsLegion';
import { PalaceData } from '../PalaceData';
import { IsShowKingPalaceRedPiont } from '../kingsTreasure';
import { IsShowVisitRed } from '../palaceDots';

const { API } = Proto;
const F = FunctionManageIdx;
const P = PanelManageIdx;
const E = GameEventType;

interface Entry {
  id: FunctionManageIdx;
  panel: PanelManageIdx;
  /** Number of the button's layout in its UI controller "c_type". */
  page: number;
  hasRedDot?: () => boolean;
}

const ENTRIES: readonly Entry[] = [
  { id: F.PALACE_VISIT, panel: P.PALACE_VISIT, page: 0, hasRedDot: () => IsShowVisitRed() },
  {
    id: F.PALACE_MINISTER_INFORATION,
    panel: P.PALACE_MINSTER_INFORMATION,
    page: 1,
    hasRedDot: () => PalaceData.inst.getMinisterPowerRed(),
  },
  {
    id: F.MAP_OFFICER,
    panel: P.MAP_CITY_OFFICER,
    page: 5,
    hasRedDot: () => CityData.inst.IsShowOfficerReportRedp() || CityData.inst.isShowCollectionRed(),
  },
  { id: F.PALACE_PRIVILEGE, panel: P.PALACE_PRIVILEGE, page: 3 },
  {
    id: F.PALACE_TREASURE,
    panel: P.PALACE_TREASURE,
    page: 4,
    hasRedDot: () => IsShowKingPalaceRedPiont(),
  },
];

/**
 * Whether a window is not available now. In a season (a contest of four servers), there are no daily missions of all
 * legions (`PALACE_PRIVILEGE`).
 */
const isBarred = ({ id }: Entry) => id === F.PALACE_PRIVILEGE && ManageBasis.CrossServerLogic.isCrossService();

/**
 * Start page of the palace: the ruling legion, the player's own post at court, and buttons that open the other palace
 * windows.
 */
export class PalaceMain extends QF_Dialog<'Palace/Main'> {
  private entries: Entry[] = [];

  constructor() {
    super('Palace/Main');
    this.view.getChild('lis_item').setRenderer(this, this.drawEntry);
  }

  /** Shows the page, and redraws it after every change that concerns the throne, the posts or a red dot. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.UpData();
    for (const type of [
      E.MINISTER_LOGIC_UPDATE,
      E.PLAYER_LV_UPDATE,
      E.PALACE_TREASURE_UPDATA,
      E.PALACE_TREASURE_DELETE,
      E.PALACE_MINISTER_UPSTAR,
      E.OFFICER_REPORT_REDP_UPDATE,
      E.CITY_COLLECTION_RES,
    ])
      GameEventManager.on(type, this, () => this.UpData());
    for (const code of [
      API.ProtoMinister_MinisterWorshipReq,
      API.ProtoMinister_MinisterGetWorshipReq,
      API.ProtoFactionKingTreasure_FactionKingTreasureOpenFactionKingTreasureReq,
      API.ProtoFaction_FactionGetFactionSimpleInfoReq,
      API.ProtoCityPos_CityPosCommonReq,
    ])
      GameEventManager.onMsg(code, this, () => this.UpData());
    return true;
  }

  protected override belongingsChanged(): void {
    this.UpData();
  }

  /** Announces the posts that have got new holders since the player's last visit. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    if (MinisterLogic.inst.newHolders.length) openPanel(P.CANONIZATION_WND);
  }

  /** Shows the ruling legion, the player's own post, and the buttons of the windows that he has unlocked. */
  private UpData(): void {
    const { view } = this;
    const rulingLegion = kingsLegion();
    const isThroneVacant = !rulingLegion;
    view.setPage('c_state', isThroneVacant);
    if (rulingLegion) {
      const { strFlagInfo, nUID, strName } = rulingLegion;
      const onMap = false;
      LegionLogic.updateLeginFlag(view.getChild('btn_legionflag'), strFlagInfo, onMap, nUID);
      view.getChild('text_legionname').text = strName;
    }

    const ownTitle = TemplateReader.getHeadFrameTemplateByMinisterID(MinisterLogic.inst.getOwnMinisterID());
    const hasNoPost = !ownTitle;
    view.setPage('c_office', hasNoPost);
    if (ownTitle) PlayerHeadFrameLogic.updateFrameUI(view.getChild('com_chenhao'), ownTitle.id);

    const unlocked = ENTRIES.filter(({ id }) => FunctionManage.inst.IsOpen(id));
    // Windows that are closed during a season (a contest of four servers) come last.
    this.entries = [...unlocked.filter((entry) => !isBarred(entry)), ...unlocked.filter(isBarred)];
    view.getChild('lis_item').numItems = this.entries.length;
  }

  /** Shows a button that opens another window of the palace. It is grey while that window is barred. */
  private drawEntry(index: number, button: UiOf<'Palace/function_card'>): void {
    const entry = this.entries[index];
    button.name = `function_${entry.id}`;
    button.getChild('title').text = TemplateReader.getTemplateById('FunctionLv', entry.id)?.name ?? '';
    button.setPage('c_type', entry.page);
    // Ministers have powers, which the king activates. Only the button for these powers shows whether they are active.
    button.setPage('c_open', PalaceData.inst.checkMinisterPowerIsOpen());
    button.grayed = isBarred(entry);
    button.showRedPoint(!!entry.hasRedDot?.());
    button.offAll(this);
    button.onClick(this, () => (isBarred(entry) ? prompt(Text.NOT_IN_SEASON) : openPanel(entry.panel)));
  }
}

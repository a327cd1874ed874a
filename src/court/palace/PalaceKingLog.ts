import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionLogic } from '../../legion/LegionLogic';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { OpenOnReply } from './OpenOnReply';
import type { PalaceVisitData } from './records';
import { sendGetHistory } from '../respectRequests';

const { API } = Proto;
const KING_TEXT = 110003;

type History = Reply<'ProtoMinister_MinisterGetHistoryReq'>;

/** List of all kings so far. The window opens when the server's reply arrives. */
export class PalaceKingLog extends QF_Window<'Palace/Com_kinglog'> {
  private kings: History['his'] = [];
  private readonly panelOpener = new OpenOnReply(PanelManageIdx.PALACE_KING_LOG);

  constructor() {
    super('Palace/Com_kinglog');
    const list = this.view.getChild('list_log');
    list.setVirtual();
    list.setRenderer(this, this.drawKing);
  }

  /** Requests the kings first. The reply opens the window again, with `isResp`. */
  override onDisplay(record: PalaceVisitData): boolean {
    super.onDisplay(record);
    this.listenForKings();
    if (record.isResp) {
      this.update();
      return true;
    }
    this.panelOpener.request(API.ProtoMinister_MinisterGetHistoryReq, () => sendGetHistory());
    return false;
  }

  /** Adds the listener only once, although `onDisplay` runs again after the reply. */
  private listenForKings(): void {
    GameEventManager.offMsg(API.ProtoMinister_MinisterGetHistoryReq, this, this.ShowUI);
    GameEventManager.onMsg(API.ProtoMinister_MinisterGetHistoryReq, this, this.ShowUI);
  }

  ShowUI({ his }: History): void {
    this.kings = [...his].reverse();
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.PALACE_KING_LOG)) this.update();
  }

  private update(): void {
    this.view.setPage('c_none', !this.kings.length);
    this.view.getChild('list_log').numItems = this.kings.length;
  }

  /** Shows a king with his number, counted from the first one, and the day on which his reign began. */
  private drawKing(index: number, row: UiOf<'Palace/Com_kinglog.list_log_item'>): void {
    const { name, facName, icon, time, playerUid } = this.kings[index];
    row.getChild('text_des').text = TemplateReader.getLanguageById2(KING_TEXT, this.kings.length - index);
    row.getChild('text_time').text = TimeUtil.getDateTimeStr(Number(time), TimeUtil.ymd);
    row.getChild('text_name').text = LegionLogic.formatLegionFlagName(name, facName);
    const head = row.getChild('btn_player');
    PlayerHeadFrameLogic.showHeadOf(head, icon);
    head.offAll(this);
    head.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid: Number(playerUid) }));
  }
}

import { GameConfig } from '../../core/GameConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { report } from '../../engine/report';
import { stage } from '../../engine/Stage';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { QF_SoundManager } from '../framework/QF_SoundManager';
import { QF_Window } from '../framework/QF_Window';
import type { ComNoticeParam } from './ComNoticeParam';

type Card = UiOf<'Common/Com_Notice'>;
type NoticeRow = RowOf<typeof TemplateReader.NOTICE>;

interface Shown {
  card: Card;
  record: ComNoticeParam;
  row: NoticeRow;
  fading: boolean;
  pressY: number;
}

const NOTICE_SOUND = 119;
/** A third notice would cover buttons of the windows below. */
const MAX_NOTICES = 2;
/** Distance between a notice and the close button beside it, in pixels of the design. */
const CLOSE_BUTTON_GAP = 6;
/** Pixels of the page by which a finger must move up to dismiss a notice. */
const SWIPE_PIXELS = 5;
const LEGION_RALLY_NOTICE = 1002;
const BUILDING_UPGRADED_NOTICE = 1005;
const CITY_WAR_NOTICES = [1010, 1017, 1018, 1020];

/** Short notices at the top of the screen. A tap opens the linked panel, a swipe upwards dismisses the notice. */
export class ComNotice extends QF_Window {
  private readonly notices: Shown[] = [];
  /**
   * The components of the notices, from the top of the screen down. Each simultaneous notice has its own, so that they
   * do not cover each other.
   */
  private readonly cards: Card[] = [];

  constructor() {
    super();
    this.IsShowMask = false;
  }

  override onDisplay(record: ComNoticeParam | null = null): boolean {
    if (!record || record.isBack() || SysGameConfig.GUIDE_ONGOING) return false;
    const row = TemplateReader.getTemplateById(TemplateReader.NOTICE, record.noticeID);
    if (!row) {
      report(`ComNotice Error!!! id:${record.noticeID}`);
      return false;
    }
    if (row.openlv.startsWith('fun:') && !FunctionManage.inst.IsOpenEx(row.openlv)) return false;
    if (this.notices.length === MAX_NOTICES) this.remove(this.notices[0]);
    const card = this.cards.find(({ parent }) => !parent) ?? this.makeCard();
    super.onDisplay(record);
    for (const type of [GameEventType.PANEL_SHOW_SUCCESS, GameEventType.PANEL_HIDE_SUCCESS] as const)
      GameEventManager.on(type, this, this.resize);
    const notice: Shown = { card, record, row, fading: false, pressY: 0 };
    card.visible = true;
    card.alpha = 1;
    card.on('down', this, this.onPress, [notice]);
    this.addChild(card);
    this.fill(notice);
    QF_SoundManager.playOtherSound(NOTICE_SOUND);
    this.notices.push(notice);
    card.getTransition('fadeIn').play(Callback.of(this, this.fadeOut, [notice]));
    return true;
  }

  override resize(): void {
    const scale = Math.min(stage.width / GameConfig.width, stage.height / GameConfig.height);
    this.setScale(scale, scale);
    this.setXY(stage.width / 2 + this.sideOffset(scale), 0);
  }

  /** Distance by which the notices move sideways to keep the close button of the window below them free. */
  private sideOffset(scale: number): number {
    const { PanelManage } = ManageBasis;
    const window = PanelManage.getPanelById(PanelManage.frontWindow ?? 0, false) as QF_Window | null;
    const close = window?.m_comWindow?.findChild('btn_close') ?? window?.m_comBase?.findChild('btn_close');
    // The base constructor calls `resize` before `cards` is initialised.
    const [card] = this.cards ?? [];
    if (!card || !close?.effectivelyVisible) return 0;
    const middle = stage.width / 2;
    const half = (card.width / 2 + CLOSE_BUTTON_GAP) * scale;
    const { x: left, y: top } = close.localToStage(0, 0);
    const { x: right } = close.localToStage(close.width, 0);
    if (top >= MAX_NOTICES * card.height * scale || left >= middle + half || right <= middle - half) return 0;
    return (left >= 2 * half ? left - half : right + half) - middle;
  }

  private makeCard(): Card {
    const card = UiPackage.createComponent('Common/Com_Notice')!;
    card.setPivot(0.5, 0, true);
    card.name = 'Common:Com_Notice';
    card.setXY(0, this.cards.length * card.height);
    this.cards.push(card);
    return card;
  }

  private fill({ card, record, row }: Shown): void {
    const icon = card.getChild('lod_icon');
    const [kind, functionId] = row.openlv.split(':');
    const functionIcon =
      kind === 'fun' ? TemplateReader.getTemplateById(TemplateReader.FUNCTION_LV, functionId)?.icon : '';
    icon.url = row.icon
      ? ResConfig.getNoticeIcon(row.icon)
      : functionIcon
        ? ResConfig.getMainInterfaceRes(functionIcon)
        : '';
    const text = TemplateReader.formate2(row.title, record.aryTextParam);
    card.getChild('text_des').text = text;
    card.getChild('text_des1').text = text;
    const [building, level] = row.id === BUILDING_UPGRADED_NOTICE ? record.noticeParam.split('_') : [];
    const news = building ? TemplateReader.getBuildLevelById(building, level)?.notice : '';
    card.setPage('c_notice', news ? 1 : 0);
    if (news) card.getChild('text_notice').text = news;
  }

  private onPress(notice: Shown, info: PointerInfo): void {
    notice.pressY = info.stageY;
    notice.card.on('up', this, this.onRelease, [notice]);
    notice.card.on('out', this, this.stopDragging, [notice]);
    notice.card.on('move', this, this.onMove, [notice]);
  }

  private onMove(notice: Shown, info: PointerInfo): void {
    if (notice.pressY - info.stageY > SWIPE_PIXELS * stage.pixel) this.fadeOut(notice);
  }

  private stopDragging(notice: Shown): void {
    notice.card.off('up', this, this.onRelease);
    notice.card.off('out', this, this.stopDragging);
    notice.card.off('move', this, this.onMove);
  }

  private onRelease(notice: Shown): void {
    if (notice.fading) return;
    this.remove(notice);
    if (ManageBasis.SceneManage.CurrSceneID !== SceneType.BATTLE) this.openLink(notice);
  }

  private openLink({ record, row }: Shown): void {
    const id = row.id;
    const param = record.noticeParam;
    if (id === LEGION_RALLY_NOTICE && param) {
      const [legion, city] = param.split(',').map(Number);
      if (legion !== ManageBasis.classes.LegionData.inst.legionID) prompt(601243);
      else if (ManageBasis.CityData.getCityInfo(city)?.m_nFire !== 1) prompt(Text.RALLY_IS_OVER);
      else openPanel(PanelManageIdx.LEGION_INFO_DLG, { tab: 1, tabParam: city });
    } else if (CITY_WAR_NOTICES.includes(id) && param) {
      ManageBasis.classes.CityWarLogic.cityWarEnter(Number(param));
    } else if (row.pl_id) {
      ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param, this);
    }
  }

  private fadeOut(notice: Shown): void {
    if (notice.fading || !this.notices.includes(notice)) return;
    notice.fading = true;
    this.stopDragging(notice);
    notice.card.getTransition('fadeIn').stop(false);
    notice.card.getTransition('fadeOut').play(Callback.of(this, this.remove, [notice]));
  }

  /** Removes a notice from the screen. Further calls for the same notice do nothing. */
  private remove(notice: Shown): void {
    const index = this.notices.indexOf(notice);
    if (index < 0) return;
    this.notices.splice(index, 1);
    this.stopDragging(notice);
    const { card } = notice;
    card.off('down', this, this.onPress);
    card.getTransition('fadeIn').stop(false);
    card.getTransition('fadeOut').stop(false);
    card.visible = false;
    card.removeFromParent();
    if (!this.notices.length) this.hideSelf();
  }

  /** Hides this panel after its last notice. `PanelManage.hidePanel` does not find panels of `SPECIAL_UI`. */
  private hideSelf(): void {
    this.onHide();
    this.removeFromParent();
  }
}

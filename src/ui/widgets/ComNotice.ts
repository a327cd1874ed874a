import { GameConfig } from '../../core/GameConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { SceneType } from '../../core/SceneType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { report } from '../../engine/report';
import { stage } from '../../engine/Stage';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { QF_SoundManager } from '../framework/QF_SoundManager';
import { QF_Window } from '../framework/QF_Window';
import type { ComNoticeParam } from './ComNoticeParam';
import { type NoticeRow, iconOf, isAboutLockedFeature, openLink } from './noticeRows';
import type { UiObject } from '../../engine/ui/UiObject';

type Card = UiOf<'Common/Com_Notice'>;
interface ShownNotice {
  card: Card;
  record: ComNoticeParam;
  row: NoticeRow;
  /** Whether the notice is fading out. A tap then does nothing. */
  fading: boolean;
  /** Where the finger has touched the notice, in pixels of the page. */
  pressY: number;
}

const NOTICE_SOUND = 119;
/** A third notice would cover buttons of the windows below. */
const MAX_NOTICES = 2;
/** Pixels of the page by which a finger must move up to dismiss a notice. */
const SWIPE_PIXELS = 5;
const BUILDING_UPGRADED_NOTICE = 1005;

/** Short notices at the top of the screen. A tap opens the linked panel, a swipe upwards dismisses the notice. */
export class ComNotice extends QF_Window {
  private readonly notices: ShownNotice[] = [];
  /**
   * The components of the notices, from the top of the screen down. Each simultaneous notice has its own, so that they
   * do not cover each other.
   */
  private readonly cards: Card[] = [];

  constructor() {
    super();
    this.IsShowMask = false;
  }

  /** Adds a notice, unless the player is in the beginner's guide or has not unlocked the feature that it is about. */
  override onDisplay(record: ComNoticeParam | null = null): boolean {
    if (!record || record.isBack() || SysGameConfig.GUIDE_ONGOING) return false;
    const row = TemplateReader.getTemplateById(TemplateReader.NOTICE, record.noticeID);
    if (!row) {
      report(`ComNotice Error!!! id:${record.noticeID}`);
      return false;
    }
    if (isAboutLockedFeature(row)) return false;
    if (this.notices.length === MAX_NOTICES) this.remove(this.notices[0]);
    const unusedCard = this.cards.find(({ parent }) => !parent);
    const card = unusedCard ?? this.makeCard();
    super.onDisplay(record);
    // Whenever a window opens or closes, `resize` moves the notices away from the close button of the front window.
    for (const type of [GameEventType.PANEL_SHOW_SUCCESS, GameEventType.PANEL_HIDE_SUCCESS] as const)
      GameEventManager.on(type, this, this.resize);

    const notice = { card, record, row, fading: false, pressY: 0 };
    card.visible = true;
    card.alpha = 1;
    card.on('down', this, this.onPress, [notice]);
    this.addChild(card);
    this.fill(notice);
    QF_SoundManager.playOtherSound(NOTICE_SOUND);
    this.notices.push(notice);
    // The notice disappears by itself when this transition ends.
    card.getTransition('fadeIn').play(Callback.of(this, this.fadeOut, [notice]));
    return true;
  }

  /** Scales the notices to the screen, and places them at its upper edge. */
  override resize(): void {
    const scale = Math.min(stage.width / GameConfig.width, stage.height / GameConfig.height);
    this.setScale(scale, scale);
    // The base constructor calls `resize` before `cards` is initialised.
    const [card] = this.cards ?? [];
    const offset = card ? sideOffset(card.width, MAX_NOTICES * card.height, scale) : 0;
    this.setXY(stage.width / 2 + offset, 0);
  }

  /** Creates the component for one more simultaneous notice, below the others. */
  private makeCard(): Card {
    const card = UiPackage.createComponent('Common/Com_Notice')!;
    card.setPivot(0.5, 0, true);
    card.name = 'Common:Com_Notice';
    card.setXY(0, this.cards.length * card.height);
    this.cards.push(card);
    return card;
  }

  /** Shows icon and text. A notice about a building's new level can also say what this level brings. */
  private fill({ card, record, row }: ShownNotice): void {
    card.getChild('lod_icon').url = iconOf(row);
    const text = TemplateReader.formate2(row.title, record.aryTextParam);
    card.getChild('text_des').text = text;
    card.getChild('text_des1').text = text;
    // The parameter of this notice is "building_level".
    const [building, level] = row.id === BUILDING_UPGRADED_NOTICE ? record.noticeParam.split('_') : [];
    const improvement = building ? TemplateReader.getBuildLevelById(building, level)?.notice : '';
    card.setPage('c_notice', !!improvement);
    if (improvement) card.getChild('text_notice').text = improvement;
  }

  private onPress(notice: ShownNotice, info: PointerInfo): void {
    notice.pressY = info.stageY;
    notice.card.on('up', this, this.onRelease, [notice]);
    notice.card.on('out', this, this.stopDragging, [notice]);
    notice.card.on('move', this, this.onMove, [notice]);
  }

  private onMove(notice: ShownNotice, info: PointerInfo): void {
    if (notice.pressY - info.stageY > SWIPE_PIXELS * stage.pixel) this.fadeOut(notice);
  }

  private stopDragging(notice: ShownNotice): void {
    notice.card.off('up', this, this.onRelease);
    notice.card.off('out', this, this.stopDragging);
    notice.card.off('move', this, this.onMove);
  }

  /** A tap removes the notice and opens what it is about, except during a battle. */
  private onRelease(notice: ShownNotice): void {
    if (notice.fading) return;
    this.remove(notice);
    if (ManageBasis.SceneManage.CurrSceneID !== SceneType.BATTLE) openLink(notice.row, notice.record.noticeParam, this);
  }

  /** Lets a notice fade out, after its time or after a swipe upwards. */
  private fadeOut(notice: ShownNotice): void {
    if (notice.fading || !this.notices.includes(notice)) return;
    notice.fading = true;
    this.stopDragging(notice);
    notice.card.getTransition('fadeIn').stop(false);
    notice.card.getTransition('fadeOut').play(Callback.of(this, this.remove, [notice]));
  }

  /** Removes a notice from the screen. Further calls for the same notice do nothing. */
  private remove(notice: ShownNotice): void {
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
    if (this.notices.length) return;
    // Hides this panel after its last notice. `PanelManage.hidePanel` does not find panels of `SPECIAL_UI`.
    this.onHide();
    this.removeFromParent();
  }
}

// The place of notices: in the middle of the screen's upper edge, or beside it if they would cover a close button
// there.

/** Distance between a notice and the close button beside it, in pixels of the design. */
const CLOSE_BUTTON_GAP = 6;

/**
 * Distance by which notices move sideways, so that they do not cover the close button of the window below them. 0 if
 * they would not touch it. `width` and `height` are those of all notices together.
 */
function sideOffset(width: number, height: number, scale: number): number {
  const close = closeButtonOfFrontWindow();
  if (!close?.effectivelyVisible) return 0;
  const { x: left, y: top } = close.localToStage(0, 0);
  const { x: right } = close.localToStage(close.width, 0);
  const neededWidth = (width + 2 * CLOSE_BUTTON_GAP) * scale;
  const middle = stage.width / 2;
  const notices = { left: middle - neededWidth / 2, right: middle + neededWidth / 2, bottom: height * scale };
  const isCovered = left < notices.right && right > notices.left && top < notices.bottom;
  if (!isCovered) return 0;
  const hasRoomOnLeft = left >= neededWidth;
  const newMiddle = hasRoomOnLeft ? left - neededWidth / 2 : right + neededWidth / 2;
  return newMiddle - middle;
}

function closeButtonOfFrontWindow(): UiObject | null | undefined {
  const { PanelManage } = ManageBasis;
  const window = PanelManage.getPanelById(PanelManage.frontWindow ?? 0, false) as QF_Window | null;
  return window?.m_comWindow?.findChild('btn_close') ?? window?.m_comBase?.findChild('btn_close');
}

import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import { Ease } from '../../engine/Ease';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { cellOfText } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { GRAIL_ROW } from '../rules';
import { Phase, phaseAt, phaseEnds } from './phase';

const REFRESH_MS = 400;
/** Number of seconds at the end of a countdown that are shown in large numbers. */
const LARGE_COUNTDOWN_SECONDS = 4;
const BEGINS_IN_TEXT = Text.FIGHT_BEGINS_IN;
const APPEARS_TEXT = 802042;
const TREASURE_TEXT = 802044;
/**
 * Age in seconds of a notice about the grail, which gives points to the march that carries it: after
 * `SECONDS_BEFORE_FLIGHT` the notice flies away, after `MAX_NOTICE_SECONDS` it ends in any case.
 */
const SECONDS_BEFORE_FLIGHT = 3;
const MAX_NOTICE_SECONDS = 5;
/**
 * Offset in pixels from the middle of the upper edge, where the window fits between other parts of the interface.
 * Further down it would cover the player's teams and their buttons.
 */
const OFFSET = { x: 254, y: 44 };
const ACTIVITY = Proto.API.ProtoFactionKing_FactionKingGetFactionKingActivityInfoReq;

/** Countdown to the battle, and to the chests and grails that appear during it. */
export class HMapkingwartime extends QF_Window<'Resource/HMapkingwartime'> {
  TreasureRefreshTime: number[] = [];
  GrailRefreshTime: number[] = [];
  rstOpened = false;
  IsPlayHide = false;

  constructor() {
    super('Resource/HMapkingwartime', { autoCenter: false });
    this.removeMask();
    this.touchable = false;
  }

  override resize(): void {
    super.resize();
    if (!this.view || this.IsPlayHide) return;
    this.view.setPivot(0.5, 0.5, true);
    this.view.setXY(stage.width / 2 + OFFSET.x, OFFSET.y);
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    this.view.getChild('txt_timedes').text = TemplateReader.getLanguageById(BEGINS_IN_TEXT);
    this.view.visible = false;
    if (ResouMapData.HegemonyShowTime) this.ActivityInfoUpData();
    else GameEventManager.onMsg(ACTIVITY, this, this.ActivityInfoUpData);
    return true;
  }

  /** Seconds since the battle began. */
  private get elapsed(): number {
    return CharData.time - ResouMapData.HegemonyShowTime - phaseEnds()[0];
  }

  ActivityInfoUpData(): void {
    GameEventManager.offMsg(ACTIVITY, this, this.ActivityInfoUpData);
    const upcomingTimes = (id: typeof Setting.WAR_CHESTS | typeof Setting.WAR_GRAILS) =>
      TemplateReader.getGameConfig(id)
        .split(',')
        .map(Number)
        .filter((offset) => offset >= this.elapsed);
    this.TreasureRefreshTime = upcomingTimes(Setting.WAR_CHESTS);
    this.GrailRefreshTime = upcomingTimes(Setting.WAR_GRAILS);
    timer.loop(REFRESH_MS, this, this.UpData);
    this.UpData();
  }

  private showCountdown(secondsLeft: number): void {
    const text = this.view.getChild('txt_time');
    const beat = this.view.getTransition('t_time');
    if (secondsLeft > LARGE_COUNTDOWN_SECONDS) {
      beat.stop(false);
      text.alpha = 1;
      text.text = TimeUtil.numberToTime1(secondsLeft);
    } else if (!beat.playing) {
      beat.play(Callback.of(this, this.UpData), 1, 0, LARGE_COUNTDOWN_SECONDS - secondsLeft);
    }
  }

  UpData(): void {
    const { phase, left } = phaseAt(CharData.time);
    const { view, elapsed } = this;
    if (phase === Phase.PREPARES) {
      view.visible = true;
      this.showCountdown(left);
      return;
    }
    if (phase !== Phase.FIGHTS) {
      view.visible = false;
      if (this.rstOpened) return;
      this.rstOpened = true;
      openPanel(PanelManageIdx.HMAP_RESULT, { tab: ResouMapData.HegemonyStage });
      return;
    }
    if (this.announceChest(elapsed) || this.announceGrail(elapsed)) return;
    view.visible = this.IsPlayHide;
  }

  private announce(text: string): void {
    this.view.visible = true;
    this.view.getChild('txt_timedes').text = TemplateReader.getLanguageById2(APPEARS_TEXT, text);
  }

  private announceChest(elapsed: number): boolean {
    const [offset] = this.TreasureRefreshTime;
    if (offset === undefined || elapsed <= offset - LARGE_COUNTDOWN_SECONDS) return false;
    if (elapsed >= offset) {
      this.TreasureRefreshTime.shift();
      return false;
    }
    this.announce(TemplateReader.getLanguageById(TREASURE_TEXT));
    this.showCountdown(offset - elapsed);
    return true;
  }

  private announceGrail(elapsed: number): boolean {
    const [offset] = this.GrailRefreshTime;
    const GrailShowTime = numberSetting(Setting.GRAIL_NOTICE);
    if (offset === undefined || elapsed <= offset - GrailShowTime) return false;
    const noticeAge = elapsed - (offset - GrailShowTime);
    // Ends the notice even if the player has not seen it. Otherwise the next grail would not be announced.
    if (noticeAge > MAX_NOTICE_SECONDS) {
      this.GrailRefreshTime.shift();
      return false;
    }
    const { x, y } = cellOfText(
      TemplateReader.getTemplateById(TemplateReader.HLMAPFACTIONKINGELEMENT, GRAIL_ROW)?.data ?? '',
    );
    if (!ResouMapData.getMapResDataToXY(x, y)?.wildMonsterRefreshTime) return false;
    this.announce(TemplateReader.getLanguageById(Text.HOLY_GRAIL));
    const time = this.view.getChild('txt_time');
    time.alpha = 1;
    time.text = TimeUtil.numberToTime1(offset - elapsed);
    if (noticeAge > SECONDS_BEFORE_FLIGHT && !this.IsPlayHide) {
      this.GrailRefreshTime.shift();
      this.playHideAnim();
    }
    return true;
  }

  /** Moves the notice to the list in which the player can follow the grail. */
  playHideAnim(): void {
    const target = ManageBasis.PanelManage.getPanelById(PanelManageIdx.MAIN_INTERFACE, false)?.getBtn('lst_shengbei');
    if (!target) return;
    this.IsPlayHide = true;
    const { x, y } = target.localToStage(42, 42);
    Tween.to(this.view, { x, y, scaleX: 0.1, scaleY: 0.1 }, 400, Ease.linear, Callback.of(this, this.playHideAnimEnd));
  }

  private playHideAnimEnd(): void {
    this.IsPlayHide = false;
    this.view.visible = false;
    this.resize();
  }

  override onHide(): void {
    super.onHide();
    timer.clearAll(this);
    Tween.clearAll(this.view);
    GameEventManager.offAllCaller(this);
    this.rstOpened = this.IsPlayHide = false;
  }
}

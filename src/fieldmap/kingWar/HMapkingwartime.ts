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

// Notices during a king war, in which the sides fight on a map for points. First comes a countdown to the battle.
// During the battle, the window announces the next chests, and the grail, which gives points to the march that carries
// it.
//
// `ActivityInfoUpData` reads when all this happens, and starts `UpData`, which runs several times a second until the
// window closes. After the battle, `UpData` opens the result of the war.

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
  /** When chests are still to appear, in seconds after the beginning of the battle. The next time comes first. */
  TreasureRefreshTime: number[] = [];
  /** The same for grails: when marches can take them. */
  GrailRefreshTime: number[] = [];
  /** Whether the result of the war has been opened. */
  rstOpened = false;
  /** Whether a notice is flying away. */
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

  /**
   * Called as soon as the client knows when the war has opened. Finds the chests and grails that are still to appear.
   */
  ActivityInfoUpData(): void {
    GameEventManager.offMsg(ACTIVITY, this, this.ActivityInfoUpData);
    // Each setting lists seconds after the beginning of the battle: "60,180,300".
    const upcomingTimes = (setting: typeof Setting.WAR_CHESTS | typeof Setting.WAR_GRAILS) =>
      TemplateReader.getGameConfig(setting)
        .split(',')
        .map(Number)
        .filter((appearsAt) => appearsAt >= this.elapsed);
    this.TreasureRefreshTime = upcomingTimes(Setting.WAR_CHESTS);
    this.GrailRefreshTime = upcomingTimes(Setting.WAR_GRAILS);
    timer.loop(REFRESH_MS, this, this.UpData);
    this.UpData();
  }

  /**
   * Shows the countdown to the battle, then announces chests and grails, and at the end opens the result of the war.
   */
  UpData(): void {
    const { phase, left: secondsLeft } = phaseAt(CharData.time);
    if (phase === Phase.PREPARES) {
      this.view.visible = true;
      this.showCountdown(secondsLeft);
    } else if (phase === Phase.FIGHTS) {
      const { elapsed } = this;
      const hasNotice = this.announceChest(elapsed) || this.announceGrail(elapsed);
      // A notice that flies away stays visible until it has arrived.
      const isNoticeFlying = this.IsPlayHide;
      if (!hasNotice) this.view.visible = isNoticeFlying;
    } else {
      this.view.visible = false;
      if (this.rstOpened) return;
      this.rstOpened = true;
      openPanel(PanelManageIdx.HMAP_RESULT, { tab: ResouMapData.HegemonyStage });
    }
  }

  /** Seconds since the battle began. */
  private get elapsed(): number {
    return CharData.time - ResouMapData.HegemonyShowTime - phaseEnds()[0];
  }

  /** Counts down to the next chests. `elapsed`: seconds since the battle began. Returns whether there is a notice. */
  private announceChest(elapsed: number): boolean {
    const upcomingTimes = this.TreasureRefreshTime;
    const [appearsAt] = upcomingTimes;
    if (appearsAt === undefined) return false;
    const secondsLeft = appearsAt - elapsed;
    const haveAppeared = secondsLeft <= 0;
    if (haveAppeared) upcomingTimes.shift();
    if (haveAppeared || secondsLeft >= LARGE_COUNTDOWN_SECONDS) return false;
    this.announce(TemplateReader.getLanguageById(TREASURE_TEXT));
    this.showCountdown(secondsLeft);
    return true;
  }

  /**
   * Announces for some seconds that marches can soon take the grail. The notice then flies to the list of grails, which
   * shows the rest of the countdown. `elapsed`: seconds since the battle began. Returns whether there is a notice.
   */
  private announceGrail(elapsed: number): boolean {
    const upcomingTimes = this.GrailRefreshTime;
    const [opensAt] = upcomingTimes;
    if (opensAt === undefined) return false;
    const GrailShowTime = numberSetting(Setting.GRAIL_NOTICE);
    // Seconds since the notice is due; below 0 before that.
    const noticeAge = elapsed - (opensAt - GrailShowTime);
    if (noticeAge > MAX_NOTICE_SECONDS) {
      upcomingTimes.shift();
      return false;
    }
    if (noticeAge <= 0 || !isGrailOnItsCell()) return false;

    this.announce(TemplateReader.getLanguageById(Text.HOLY_GRAIL));
    this.showTime(opensAt - elapsed);
    const isFlying = this.IsPlayHide;
    if (noticeAge > SECONDS_BEFORE_FLIGHT && !isFlying) {
      upcomingTimes.shift();
      this.playHideAnim();
    }
    return true;
  }

  private announce(text: string): void {
    this.view.visible = true;
    this.view.getChild('txt_timedes').text = TemplateReader.getLanguageById2(APPEARS_TEXT, text);
  }

  /** Shows the remaining time. For the last seconds, an animation counts down in large numbers. */
  private showCountdown(secondsLeft: number): void {
    const largeCountdown = this.view.getTransition('t_time');
    if (secondsLeft > LARGE_COUNTDOWN_SECONDS) {
      largeCountdown.stop(false);
      this.showTime(secondsLeft);
    } else if (!largeCountdown.playing) {
      largeCountdown.play(Callback.of(this, this.UpData), 1, 0, LARGE_COUNTDOWN_SECONDS - secondsLeft);
    }
  }

  private showTime(secondsLeft: number): void {
    const text = this.view.getChild('txt_time');
    text.alpha = 1;
    text.text = TimeUtil.numberToTime1(secondsLeft);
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

/** Whether the grail is on its cell, where it waits until marches can take it. Later a march carries it. */
function isGrailOnItsCell(): boolean {
  const row = TemplateReader.getTemplateById(TemplateReader.HLMAPFACTIONKINGELEMENT, GRAIL_ROW);
  const { x, y } = cellOfText(row?.data ?? '');
  return !!ResouMapData.getMapResDataToXY(x, y)?.wildMonsterRefreshTime;
}

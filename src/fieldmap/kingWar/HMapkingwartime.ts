import { GameEventManager } from '../../core/GameEventManager';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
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
// During the battle, the window announces the next chests and the next grail. A grail gives points to the march that carries
// it.
//
// `ActivityInfoUpData` reads when all this happens, and starts `UpData`, which shows the present notice several times a
// second until the window closes. After the battle, `UpData` opens the result of the war.

const REFRESH_MS = 400;
/** Number of seconds at the end of a countdown that are shown in large numbers. */
const LARGE_COUNTDOWN_SECONDS = 4;
const BEGINS_IN_TEXT = Text.FIGHT_BEGINS_IN;
const APPEARS_TEXT = 802042;
const TREASURE_TEXT = 802044;
/**
 * How long a notice about a grail is shown. Then it flies to the list of grails, which shows the rest of the countdown. A
 * notice that could not be shown in time, for example during the countdown to chests, ends after `MAX_NOTICE_SECONDS`.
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
  /** When the next chests appear, in seconds after the beginning of the battle. Chests that have appeared are removed. */
  TreasureRefreshTime: number[] = [];
  /** When marches can take the next grails. Grails that have been announced are removed. */
  GrailRefreshTime: number[] = [];
  /** Whether the result of the war has been opened. */
  rstOpened = false;
  /** Whether a notice about a grail is flying to the list of grails. */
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

  /** Shows the countdown to the battle, then the notices of the battle, and at the end opens the result of the war. */
  UpData(): void {
    const { phase, left: secondsLeft } = phaseAt(CharData.time);
    if (phase === Phase.PREPARES) {
      this.view.visible = true;
      this.showCountdown(secondsLeft);
    } else if (phase === Phase.FIGHTS) {
      this.showBattleNotice(this.elapsed);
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

  /**
   * Counts down the last seconds until chests appear. Otherwise, announces that marches can soon take a grail.
   * `elapsed`: seconds since the battle began.
   */
  private showBattleNotice(elapsed: number): void {
    /** How many seconds before marches can take a grail it is announced. */
    const GrailShowTime = numberSetting(Setting.GRAIL_NOTICE);
    this.TreasureRefreshTime = this.TreasureRefreshTime.filter((appearsAt) => appearsAt - elapsed > 0);
    this.GrailRefreshTime = this.GrailRefreshTime.filter(
      (opensAt) => elapsed - (opensAt - GrailShowTime) <= MAX_NOTICE_SECONDS,
    );
    const secondsToChests = (this.TreasureRefreshTime[0] ?? Infinity) - elapsed;
    const secondsToGrail = (this.GrailRefreshTime[0] ?? Infinity) - elapsed;

    if (secondsToChests < LARGE_COUNTDOWN_SECONDS) {
      this.announce(TREASURE_TEXT);
      this.showCountdown(secondsToChests);
    } else if (secondsToGrail < GrailShowTime && isGrailOnItsCell()) {
      this.announce(Text.HOLY_GRAIL);
      this.showTime(secondsToGrail);
      const isFlightDue = secondsToGrail < GrailShowTime - SECONDS_BEFORE_FLIGHT;
      if (isFlightDue && !this.IsPlayHide) {
        this.GrailRefreshTime.shift();
        this.playHideAnim();
      }
    } else {
      // A notice that flies away stays visible until it has arrived.
      this.view.visible = this.IsPlayHide;
    }
  }

  /** Shows what will appear. `name`: id of its name. */
  private announce(name: TextId): void {
    this.view.visible = true;
    this.view.getChild('txt_timedes').text = TemplateReader.getLanguageById2(
      APPEARS_TEXT,
      TemplateReader.getLanguageById(name),
    );
  }

  /** Shows the remaining time. For the last seconds, an animation counts down in large numbers. */
  private showCountdown(secondsLeft: number): void {
    const largeCountdown = this.view.getTransition('t_time');
    if (secondsLeft > LARGE_COUNTDOWN_SECONDS) {
      largeCountdown.stop(false);
      this.showTime(secondsLeft);
    } else if (!largeCountdown.playing) {
      // At its end, `UpData` shows at once what follows.
      largeCountdown.play(Callback.of(this, this.UpData), 1, 0, LARGE_COUNTDOWN_SECONDS - secondsLeft);
    }
  }

  private showTime(secondsLeft: number): void {
    const text = this.view.getChild('txt_time');
    text.alpha = 1;
    text.text = TimeUtil.numberToTime1(secondsLeft);
  }

  /** Lets the notice fly to the list in which the player can follow the grail. */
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

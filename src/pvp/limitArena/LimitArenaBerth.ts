import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ComFunConfig } from '../../core/ComFunConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { Pool } from '../../engine/Pool';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import type { ChatInfo } from '../../social/ChatInfo';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { BerthMessage } from './BerthMessage';
import type { ActArenaTargetData, FightPoints } from './limitArenaRecords';
import { ArenaStatus, BERTHS } from './limitArenaRules';
import { LimitTimeArenaData } from './LimitTimeArenaData';

const TIRED_TEXT = 110317;
const GAINED_TEXT = 110321;
const POINTS_INTERVAL_SECONDS = 10;
/** Numbers of victories in a row that are celebrated with an animation. */
const CELEBRATED_STREAKS = [3, 7];
const OWN_COLOUR = '#54FFA0';
const OTHER_COLOUR = '#FFF7E7';
const POINTS_LABEL_POOL = 'LimitArenaPoints';
/** Distance in pixels, to the left and down, between the points of an attacker and those of the holder. */
const ATTACKER_DISTANCE = 100;

/** Pages of the controller `c_state`. */
enum BerthState {
  HELD,
  FREE,
}

/** Pages of the controller `c_icon` of a label. */
enum LabelPage {
  TEXT,
  ITEM,
}

/**
 * Display of one of the three berths (positions that a team can take and hold in this contest). `show` draws its
 * holder. While the contest is closed, a winner of the last one stands there.
 *
 * The holder gains points every ten seconds (`timeUpdate`), and attacks bring points to both sides (`showPointFly`).
 * What he writes in the world chat appears over the berth (`BerthMessage`).
 */
export class LimitArenaBerth {
  private readonly message: BerthMessage;
  private readonly figure = new GameAniBase();
  /** Id of the hero whose figure is loaded; 0 for none. */
  private hero = 0;
  /**
   * Start of the current interval of `POINTS_INTERVAL_SECONDS`, for which the holder gains points, in server seconds.
   */
  private pointsSince = 0;

  constructor(
    readonly view: UiComponent<'AcEvent/berth'>,
    private readonly place: number,
  ) {
    view.getChild('lod_hero').node.addChild(this.figure);
    this.message = new BerthMessage(view);
  }

  /** Letter of the berth. */
  get target(): (typeof BERTHS)[number] {
    return BERTHS[this.place];
  }

  private get isOver(): boolean {
    return LimitTimeArenaData.inst.m_status === ArenaStatus.CLOSED;
  }

  /** The holder to show. While the contest is closed, this is a winner of the last contest. */
  private get holder(): ActArenaTargetData | undefined {
    const { m_status, m_targetList: holders, m_lastTargetList: winners } = LimitTimeArenaData.inst;
    if (m_status === ArenaStatus.PREPARING) return undefined;
    const holder = this.isOver ? winners.get(this.place + 1) : holders.get(this.target);
    return holder?.heroTid ? holder : undefined;
  }

  /** Resets the display of the berth when the window opens. */
  reset(): void {
    this.pointsSince = CharData.time;
    this.message.clear();
    this.reloadFigure();
  }

  /** Loads the figure again: a change of scene may have removed its pictures. */
  reloadFigure(): void {
    this.hero = 0;
    this.show();
  }

  /**
   * Shows the player whose team holds this berth (position to take and hold), with its health and fatigue. While the
   * contest is closed, shows a winner of the last one, without these.
   */
  show(): void {
    const { view, holder, isOver } = this;
    if (!holder) {
      this.showFree();
      return;
    }

    const isOwn = holder.playerUid === CharData.playerUid;
    view.setPage('c_state', BerthState.HELD);
    view.setPage('c_users', isOwn);
    view.getChild('bar_blood').visible = !isOver;
    this.showStreak(isOver ? 0 : (holder.winCount ?? 0));
    this.figure.visible = true;
    const { heroTid: hero } = holder;
    if (hero !== this.hero) {
      this.hero = hero;
      this.figure.setData(hero, BattleConfig.DIR_BOTTOM, BattleConfig.UNIT_BEHAVIOR_STAND);
    }

    view.getChild('text_users').text = ComFunConfig.getFormatName(holder.factionPre, holder.name);
    const fatigue = LimitTimeArenaData.inst.getPLZByData(holder);
    view.getChild('text_tired').text = isOver ? '' : TemplateReader.getLanguageById2(TIRED_TEXT, fatigue);
    const healthPercent = LimitTimeArenaData.inst.getHpPointByHps(holder.hps);
    view.getChild('bar_blood').value = healthPercent;
  }

  private showFree(): void {
    const { view } = this;
    view.setPage('c_state', BerthState.FREE);
    view.setPage('c_users', false);
    view.getChild('bar_blood').visible = false;
    this.showStreak(0);
    this.figure.visible = false;
    this.message.clear();
  }

  /** Marks a holder with three and with seven victories in a row. */
  private showStreak(victories: number): void {
    const [shortStreak, longStreak] = CELEBRATED_STREAKS;
    this.view.getChild('ani_three').visible = victories >= shortStreak;
    this.view.getChild('ani_seven').visible = victories >= longStreak;
  }

  /** Called every second: shows the points that the holder gains every ten seconds, and hides his old messages. */
  timeUpdate(): void {
    const now = CharData.time;
    const arePointsDue = now - this.pointsSince >= POINTS_INTERVAL_SECONDS;
    if (arePointsDue) {
      this.pointsSince = now;
      // Some berths bring more points than others.
      const pointsPerSecond = Number(TemplateReader.getGameConfig(Setting.LIMIT_ARENA_RATES).split(',')[this.place]);
      const points = POINTS_INTERVAL_SECONDS * pointsPerSecond;
      if (this.holder && !this.isOver) this.showPointFlyRel(points, this.holder.playerUid);
    }
    this.message.update();
  }

  // Animations for a new holder and for gained points

  /** Shows that the berth has a new holder. */
  showHuanjiangAni(): void {
    this.pointsSince = CharData.time;
    this.message.clear();
    this.view.getChild('ani_new').playOnce();
  }

  /** Shows the points that attacker and holder have gained in a fight. Some streaks of victories are celebrated. */
  showPointFly({ aPlayerId: attacker, aPoint, fPlayerId: defender, fPoint, wins }: FightPoints): void {
    if (aPoint > 0) this.showPointFlyRel(aPoint, attacker, { isAttacker: true });
    if (fPoint > 0) this.showPointFlyRel(fPoint, defender);
    const isCelebrated = !!this.holder && CELEBRATED_STREAKS.includes(wins);
    if (!isCelebrated) return;
    const { UNIT_BEHAVIOR_WIN, UNIT_BEHAVIOR_STAND, DIR_BOTTOM } = BattleConfig;
    const stand = () => this.figure.playAni(UNIT_BEHAVIOR_STAND, DIR_BOTTOM, null, false, true);
    this.figure.playAni(UNIT_BEHAVIOR_WIN, DIR_BOTTOM, Callback.of(null, stand));
  }

  /** Lets a number of gained points rise over the berth. Those of an attacker appear beside it. */
  private showPointFlyRel(points: number, playerUid: number, { isAttacker = false } = {}): void {
    const label = Pool.take(POINTS_LABEL_POOL, () => UiPackage.createComponent('Resource/Com_text2')!);
    const { x, y } = this.view.getChild('lod_textA');
    const distance = isAttacker ? ATTACKER_DISTANCE : 0;
    label.setPivot(0.5, 1, true);
    label.setXY(x - distance, y + distance);
    label.setPage('c_icon', LabelPage.TEXT);
    const text = label.getChild('text_battle');
    text.text = TemplateReader.getLanguageById2(GAINED_TEXT, `+${points}`);
    text.color = playerUid === CharData.playerUid ? OWN_COLOUR : OTHER_COLOUR;
    this.view.addChild(label);
    const removeLabel = () => {
      label.removeFromParent();
      Pool.recover(POINTS_LABEL_POOL, label);
    };
    label.getTransition('ani_text').play(Callback.of(null, removeLabel));
  }

  /** Shows the newest message of the world chat if the berth's holder has written it. */
  receiveMessage(received: ChatInfo | undefined): void {
    if (received && !this.isOver && received.nPlayerUID === this.holder?.playerUid) this.message.receive(received);
  }
}

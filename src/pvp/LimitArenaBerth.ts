import { BattleConfig } from '../battle/sim/BattleConfig';
import { ComFunConfig } from '../core/ComFunConfig';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { Pool } from '../engine/Pool';
import type { UiComponent } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { CharData } from '../player/CharData';
import type { ChatInfo } from '../social/ChatInfo';
import { GameAniBase } from '../ui/framework/GameAniBase';
import { ArenaStatus, BERTHS } from './limitArenaRules';
import { type ActArenaTargetData, LimitTimeArenaData } from './LimitTimeArenaData';
import type { FightPoints } from './LimitTimeArenaLogic';

const TIRED_TEXT = 110317;
const GAINED_TEXT = 110321;
const POINTS_INTERVAL_SECONDS = 10;
/** Numbers of victories in a row that are celebrated with an animation. */
const CELEBRATED_STREAKS = [3, 7];
const MESSAGE_SECONDS = 30;
const MAX_MESSAGE_LENGTH = 35;
const OWN_COLOUR = '#54FFA0';
const OTHER_COLOUR = '#FFF7E7';
const POINTS_LABEL_POOL = 'LimitArenaPoints';

/**
 * Display of one of the three berths (positions that a team can take and hold in this contest): its holder, the points
 * that he gains, and his chat messages.
 */
export class LimitArenaBerth {
  private readonly figure = new GameAniBase();
  private hero = 0;
  /**
   * Start of the current interval of `POINTS_INTERVAL_SECONDS`, for which the holder gains points, in server seconds.
   */
  private pointsSince = 0;
  private message: ChatInfo | null = null;

  constructor(
    readonly view: UiComponent<'AcEvent/berth'>,
    private readonly place: number,
  ) {
    view.getChild('lod_hero').node.addChild(this.figure);
    view.getChild('gp_chat').onClick(this, this.openChat);
  }

  get target(): string {
    return BERTHS[this.place];
  }

  private get isOver(): boolean {
    return LimitTimeArenaData.inst.m_status === ArenaStatus.CLOSED;
  }

  /** The holder to show. While the contest is closed, this is a winner of the last contest. */
  private get holder(): ActArenaTargetData | undefined {
    const { m_status, m_targetList, m_lastTargetList } = LimitTimeArenaData.inst;
    if (m_status === ArenaStatus.PREPARING) return undefined;
    const holder = this.isOver ? m_lastTargetList.get(this.place + 1) : m_targetList.get(this.target);
    return holder?.heroTid ? holder : undefined;
  }

  /** Resets the display of the berth when the window opens. */
  reset(): void {
    this.pointsSince = CharData.time;
    this.message = null;
    this.reloadFigure();
  }

  /** Loads the figure again: a change of scene may have removed its pictures. */
  reloadFigure(): void {
    this.hero = 0;
    this.show();
  }

  show(): void {
    const { view, holder, isOver } = this;
    view.setPage('c_state', holder ? 0 : 1);
    view.setPage('c_users', holder?.playerUid === CharData.playerUid);
    view.getChild('bar_blood').visible = !!holder && !isOver;
    const wins = isOver ? 0 : (holder?.winCount ?? 0);
    view.getChild('ani_three').visible = wins >= CELEBRATED_STREAKS[0];
    view.getChild('ani_seven').visible = wins >= CELEBRATED_STREAKS[1];
    this.figure.visible = !!holder;
    if (!holder) {
      this.message = null;
      return;
    }
    if (this.hero !== holder.heroTid) {
      this.hero = holder.heroTid;
      this.figure.setData(this.hero, BattleConfig.DIR_BOTTOM, BattleConfig.UNIT_BEHAVIOR_STAND);
    }
    view.getChild('text_users').text = ComFunConfig.getFormatName(holder.factionPre, holder.name);
    view.getChild('text_tired').text = isOver
      ? ''
      : TemplateReader.getLanguageById2(TIRED_TEXT, LimitTimeArenaData.inst.getPLZByData(holder));
    view.getChild('bar_blood').value = LimitTimeArenaData.inst.getHpPointByHps(holder.hps);
  }

  /** Called every second. */
  timeUpdate(): void {
    const now = CharData.time;
    if (now - this.pointsSince >= POINTS_INTERVAL_SECONDS) {
      this.pointsSince = now;
      const rate = Number(TemplateReader.getGameConfig(Setting.LIMIT_ARENA_RATES).split(',')[this.place]);
      if (this.holder && !this.isOver) this.showPointFlyRel(POINTS_INTERVAL_SECONDS * rate, this.holder.playerUid);
    }
    this.showMessage(now);
  }

  // Animations for a new holder and for gained points

  showHuanjiangAni(): void {
    this.pointsSince = CharData.time;
    this.message = null;
    const flash = this.view.getChild('ani_new');
    flash.playOnce();
  }

  showPointFly({ aPlayerId, aPoint, fPlayerId, fPoint, wins }: FightPoints): void {
    if (aPoint > 0) this.showPointFlyRel(aPoint, aPlayerId, true);
    if (fPoint > 0) this.showPointFlyRel(fPoint, fPlayerId);
    if (!this.holder || !CELEBRATED_STREAKS.includes(wins)) return;
    const { UNIT_BEHAVIOR_WIN, UNIT_BEHAVIOR_STAND, DIR_BOTTOM } = BattleConfig;
    const stand = () => this.figure.playAni(UNIT_BEHAVIOR_STAND, DIR_BOTTOM, null, false, true);
    this.figure.playAni(UNIT_BEHAVIOR_WIN, DIR_BOTTOM, Callback.of(null, stand));
  }

  private showPointFlyRel(points: number, uid: number, isAttacker = false): void {
    const label = Pool.take(POINTS_LABEL_POOL, () => UiPackage.createComponent('Resource/Com_text2')!);
    const { x, y } = this.view.getChild('lod_textA');
    label.setPivot(0.5, 1, true);
    label.setXY(x - (isAttacker ? 100 : 0), y + (isAttacker ? 100 : 0));
    label.setPage('c_icon', 0);
    const text = label.getChild('text_battle');
    text.text = TemplateReader.getLanguageById2(GAINED_TEXT, `+${points}`);
    text.color = uid === CharData.playerUid ? OWN_COLOUR : OTHER_COLOUR;
    this.view.addChild(label);
    const putAway = () => {
      label.removeFromParent();
      Pool.recover(POINTS_LABEL_POOL, label);
    };
    label.getTransition('ani_text').play(Callback.of(null, putAway));
  }

  // Chat messages of the holder

  /** Shows the newest message of the world chat if the berth's holder has written it. */
  receiveMessage(received: ChatInfo | undefined): void {
    if (!received || this.isOver || received.nPlayerUID !== this.holder?.playerUid) return;
    if (
      this.message &&
      (this.message.nChatID >= received.nChatID || this.message.nChatTimestamp > received.nChatTimestamp)
    )
      return;
    this.message = received;
    this.showMessage(CharData.time);
  }

  private showMessage(now: number): void {
    const { message: line, view } = this;
    const isVisible = !!line && now - line.nChatTimestamp < MESSAGE_SECONDS;
    view.getChild('gp_chat').visible = isVisible;
    if (!isVisible) return;
    const isShortened = line.strChatText.length > MAX_MESSAGE_LENGTH;
    view.setPage('c_text', isShortened);
    view.getChild('text_chat').text = isShortened
      ? `${line.strChatText.slice(0, MAX_MESSAGE_LENGTH)}...`
      : line.strChatText;
  }

  private openChat(): void {
    if ((this.message?.strChatText.length ?? 0) > MAX_MESSAGE_LENGTH) openPanel(PanelManageIdx.CHAT_WND);
  }
}

import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { num } from '../../core/num';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroTeamLogic } from '../../hero/teams/HeroTeamLogic';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto, type Reply } from '../../proto/Proto';
import { AuctionData } from '../../shop/AuctionData';
import { ChatLogic } from '../../social/ChatLogic';
import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CommonBulletScreen } from '../../ui/widgets/CommonBulletScreen';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { BossActivityID } from './bossRules';
import { BossBattle } from './BossBattle';
import { drawHpBar } from './hpBar';
import { nameWithLegion, ownName, ownReward, showPlace } from './bossLines';
import { BossState, WorldBossData } from '../WorldBossData';
import { AT_WORLD_BOSS, Revival, WorldBossLogic } from '../WorldBossLogic';

const { API } = Proto;
const { COMBAT_TYPE_WORLDBOSS: TYPE } = BattleType;
const LANES = 9;
const LEAVES_TEXT = 912006;
const KILLED_BY_TEXT = 912025;
const GOT_AWAY_TEXT = 912026;
const BUFF_TEXT = 912046;
const LINE_PAUSE = 912019;
const LINES_IN_FLIGHT = 912020;
const EVENT = 2;
const FIRST_DAY = 3;
/** Requests for a revival after each fall. */
const MOST_REQUESTS = 5;
const CONFIRMED = 200;
/** Longer frames are those of a hidden page. */
const SLOW = { after: 500, lasts: 5000, frame: 25, longest: 500 };

/** The fight against the boss: all who strike at him, what each has done, and what comes of it. */
export class WorldBoss extends QF_Dialog<'AcEvent/BOSS'> {
  private readonly battle: BossBattle;
  private readonly lines: CommonBulletScreen;
  /** Requests for the revival that is due then. */
  private asked = { reviveTime: 0, times: 0 };
  private nextLine = 0;
  private lineShown = 0;
  private isMeasured = false;

  constructor() {
    super('AcEvent/BOSS');
    const { view } = this;
    this.battle = new BossBattle(view.getChild('com_battle'), () => this.fallen());
    this.lines = CommonBulletScreen.setData(LANES, view);
    view.getChild('lst_paiming').setRenderer(this, this.drawRow);
    view.getChild('lst_paiming').setVirtual();
    view.getChild('btn_attack').onClick(this, this.Attack);
    view.getChild('btn_4').onClick(this, this.openTeam, [null]);
    view.getChild('btn_2').onClick(this, () => openPanel(P.WORLD_BOSS_BUFF));
    view.getChild('btn_3').onClick(this, () => openPanel(P.WORLD_BOSS_RANK));
    view.getChild('btn_killAward').onClick(this, () => openPanel(P.WORLD_BOSS_KILLAWARD));
    view.getChild('btn_auction').onClick(this, () => openPanel(P.AUCTION));
    view.getChild('btn_1').onClick(this, this.ShowDesd);
    view.getChild('com_box').onClick(this, this.getBossBox);
    const input = view.getChild('text_input');
    input.on('change', this, () => ChatLogic.drafts.set(AT_WORLD_BOSS, input.text));
    view.getChild('btn_send').onClick(this, this.send);
  }

  private get boss(): WorldBossData {
    return WorldBossData.inst;
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    if (!this.boss.worldBossInfo) return false;
    this.askAll();
    this.nextLine = this.lineShown = 0;
    this.lines.resetBulletNum(0);
    this.UpData();
    for (const attack of this.boss.worldBossBattleInfo.values()) this.battle.add(attack);
    timer.loop(200, this, this.TimeUp);
    timer.loop(500, this, this.StatusUp);
    timer.frameLoop(1, this, this.everyFrame);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossInitReq, this, this.UpData);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossAttackReq, this, this.attacked);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossRankAwardReq, this, this.RankUpData);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossGetRewardReq, this, this.RankUpData);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossSendBulletChatReq, this, this.hear);
    GameEventManager.on(GameEventType.CHAT_DRAFT_UPDATE, this, this.showDraft);
    ChatLogic.drafts.takeUp(AT_WORLD_BOSS);
    this.showDraft();
    if (!this.isMeasured) timer.once(SLOW.after, this, this.measure);
    GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, this, this.uncovered);
    timer.callLater(this, this.showDead);
    return true;
  }

  /** What lay over the fight is gone. */
  private uncovered({ isFullScreen }: ComponentBasis): void {
    if (isFullScreen) timer.callLater(this, this.showDead);
  }

  override socketReconnect(): void {
    this.askAll();
  }

  private askAll(): void {
    WorldBossLogic.sendWorldBossGetInto();
    WorldBossLogic.sendWorldBossInit();
    WorldBossLogic.sendWorldBossRankAward();
  }

  /** On a slow device the others are left out. */
  private measure(): void {
    this.isMeasured = true;
    const times: number[] = [];
    const note = () => stage.lastFrameMs < SLOW.longest && times.push(stage.lastFrameMs);
    timer.frameLoop(1, this, note);
    timer.once(SLOW.lasts, this, () => {
      timer.clear(this, note);
      const mean = times.reduce((sum, time) => sum + time, 0) / Math.max(1, times.length);
      if (mean >= SLOW.frame) this.view.getChild('btn_check').selected = true;
    });
  }

  private UpData(): void {
    const info = this.boss.worldBossInfo!;
    const row = TemplateReader.getTemplateById(TemplateReader.BOSS, info.bossId);
    this.view.getChild('text_name').text = row?.name ?? '';
    this.view.getChild('text_lv').text = `${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${row?.lv ?? ''}`;
    this.battle.setBoss(info.heroId);
    this.RankUpData();
    this.HpUpData();
    this.TimeUp();
    this.StatusUp();
  }

  private everyFrame(): void {
    this.battle.isAlone = this.view.getChild('btn_check').selected;
    this.battle.update(CharData.time);
  }

  private attacked(report: Reply<'ProtoWorldBoss_WorldBossAttackReq'>): void {
    this.HpUpData();
    const attack = this.boss.worldBossBattleInfo.get(Number(report.playerUid));
    if (attack) this.battle.add(attack);
    this.RankUpData();
  }

  private HpUpData(): void {
    const { minHp, maxHp } = this.boss.worldBossInfo!;
    const bar = this.view.getChild('bar_hp');
    drawHpBar(bar, this.boss.getBossHpBar((100 * minHp) / maxHp));
    const isWaiting = this.boss.worldBossStatuInfo.state === BossState.WAITS;
    bar.getChild('text_hp').text = isWaiting ? '' : `${Math.floor(minHp)}/${Math.floor(maxHp)}`;
  }

  // What the time brings

  private TimeUp(): void {
    const { boss: data, view } = this;
    const { state, time } = data.worldBossStatuInfo;
    const isFirstDay = data.isFirstServerDayDay();
    if (state === BossState.CLOSED && !isFirstDay) {
      this.closeWithPopups();
      return;
    }
    const killer = data.worldBossInfo?.winPlayerany;
    // The last blow lets him fall, unless nobody here has seen it.
    if (state !== BossState.OVER || !killer || !data.worldBossBattleInfo.get(num(killer.playerUid))?.win)
      this.battle.showBoss(state === BossState.FIGHTS);
    view.setPage('c_status', isFirstDay ? FIRST_DAY : state);
    view.setPage('c_dead', this.battle.isBossThere ? 1 : 0);
    const mayBegin = state === BossState.FIGHTS && !data.MyRankAwardData;
    view.getChild('btn_attack').visible = view.getChild('ani_attack').visible = mayBegin;
    const left = Math.max(0, time - CharData.time);
    const name = view.getChild('text_name').text;
    view.getChild('text_time').text = TemplateReader.getLanguageById2(LEAVES_TEXT, TimeUtil.numberToTime(left), name);
    if (state === BossState.WAITS) this.countDown(Math.ceil(left));
    if (isFirstDay) this.showFirstDay();
    else if (state === BossState.OVER) this.showEnd();
    const [[, buff]] = data.BuffDaraMap.get(BossActivityID.WMAPBoss)!;
    const bought = data.worldBossInfo?.buffCount ?? 0;
    view.getChild('btn_2').getChild('text_buff').text = TemplateReader.getLanguageById2(
      BUFF_TEXT,
      `${(buff / 100) * bought}%`,
    );
    view.getChild('btn_1').setPage('c_selected', data.MyAutoBuy ? 1 : 0);
  }

  private countDown(left: number): void {
    const { view } = this;
    view.getChild('text_comeTime').text = TimeUtil.numberToTime(left);
    view.getChild('text_comeTime60').text = `${left}s`;
    view.setPage('c_time', left <= 3 ? 2 : left <= 60 ? 1 : 0);
    const pulse = view.getTransition('ani_time');
    if (left <= 3 && !pulse.playing) pulse.play();
  }

  private showFirstDay(): void {
    const [second, minute, hour] = TemplateReader.getTemplateById(TemplateReader.EVENT, EVENT)!.openTime.split(' ');
    const left = TimeUtil.getTimeStamp(hour, minute, second) - CharData.getCurServerTime();
    this.view.setPage('c_time', 0);
    this.view.getChild('text_comeTime').text = ComFunConfig.frameTime(left);
    this.showBox(this.boss.isRecvBox ? 2 : 1);
  }

  private showEnd(): void {
    const { view, boss: data } = this;
    const killer = data.worldBossInfo?.winPlayerany;
    view.getChild('com_box').visible = !!killer;
    if (killer) this.showBox(data.MyBoxReward ? 2 : 1);
    view.getChild('text_killer').text = killer
      ? TemplateReader.getLanguageById2(KILLED_BY_TEXT, killer.name)
      : TemplateReader.getLanguageById(GOT_AWAY_TEXT);
    view.getChild('btn_auction').setPage('c_anishow', AuctionData.inst.IsAuctionOpen() ? 1 : 0);
    const said = data.worldBossInfo?.bulletChat[this.nextLine];
    const isQuiet = this.lines.bulletNum <= numberSetting(LINES_IN_FLIGHT);
    if (!said || this.battle.isBossThere || !isQuiet || CharData.time <= this.lineShown + numberSetting(LINE_PAUSE))
      return;
    this.hear(said);
    this.nextLine++;
    this.lineShown = CharData.time;
  }

  private showBox(page: 1 | 2): void {
    const box = this.view.getChild('com_box');
    box.setPage('cState', page);
    for (const name of ['box', 'bg'] as const) {
      const sign = box.getTransition(name);
      if (page === 1 && !sign.playing) sign.play(undefined, -1);
      if (page === 2) sign.stop();
    }
  }

  // The player's own fight

  private openTeam(saved: Callback | null): void {
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: TYPE,
      aryHero: heroCandidates(),
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      hCallback: saved,
    });
  }

  private Attack(): void {
    if (HeroTeamLogic.getHeroTeam(TYPE).some((hero) => hero > 0)) WorldBossLogic.sendWorldBossAttack();
    else
      this.openTeam(Callback.of(null, () => timer.once(CONFIRMED, WorldBossLogic, WorldBossLogic.sendWorldBossAttack)));
  }

  /** Seconds that he still has to wait, and whether his attack has been shown. */
  private get wait(): { left: number; isShown: boolean } {
    const { worldBossInfo, ResurrectionTime, Hero_Total_Time } = this.boss;
    const left = (worldBossInfo?.reviveTime ?? 0) - CharData.time;
    return { left, isShown: Math.ceil(left) <= ResurrectionTime - Hero_Total_Time };
  }

  private get isInFight(): boolean {
    return this.boss.worldBossStatuInfo.state === BossState.FIGHTS && !!this.boss.worldBossInfo?.reviveTime;
  }

  private showDead(): void {
    if (this.visible && this.isInFight && this.wait.isShown) openPanel(P.WORLD_BOSS_DEAD);
  }

  private fallen(): void {
    if (!this.boss.MyAutoBuy && this.visible) openPanel(P.WORLD_BOSS_DEAD);
  }

  /** Goes on by itself when the player wants it so. */
  private StatusUp(): void {
    if (!this.isInFight) return;
    const { left, isShown } = this.wait;
    if (this.boss.MyAutoBuy) {
      if (!isShown) return;
      if (left > 0 && CharData.gold < this.boss.getGoldCount()) this.askForGold();
      else this.revive(left > 0 ? Revival.PAID : Revival.FREE);
    } else if (this.boss.MyAutoResurre && left <= 0) this.revive(Revival.FREE);
  }

  private revive(type: Revival): void {
    const { reviveTime } = this.boss.worldBossInfo!;
    if (this.asked.reviveTime !== reviveTime) this.asked = { reviveTime, times: 0 };
    if (this.asked.times >= MOST_REQUESTS || !ManageBasis.GameSocket.isAlive()) return;
    if (WorldBossLogic.sendWorldBossRevivePlayer(type)) this.asked.times++;
    ManageBasis.PanelManage.hidePanel(P.WORLD_BOSS_DEAD);
  }

  private askForGold(): void {
    if (ManageBasis.PanelManage.IsPanelShow(P.RECHARGE_DLG)) return;
    this.boss.MyAutoBuy = false;
    if (SysGameConfig.NOSHOWPAYFLAG) {
      prompt(Text.NOT_ENOUGH);
      openPanel(P.WORLD_BOSS_DEAD);
      return;
    }
    openPanel(P.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById2(Text.SHORT_OF_GOLD, this.boss.getGoldCount() - CharData.gold),
      okHandler: Callback.of(null, () => {
        openPanel(P.RECHARGE_DLG);
        this.boss.MyAutoBuy = true;
      }),
      cancelHandler: Callback.of(null, () => openPanel(P.WORLD_BOSS_DEAD)),
    });
  }

  private ShowDesd(): void {
    if (this.boss.MyAutoBuy) {
      this.boss.MyAutoBuy = false;
      prompt(Text.NO_AUTOMATIC_REVIVAL);
      timer.frameOnce(1, this, this.showDead);
    } else if (!CharData.isShortOfGold(this.boss.getGoldCount())) WorldBossLogic.askAutoBuy();
  }

  // The ranking

  private RankUpData(): void {
    const { view, boss: data } = this;
    const own = data.MyRankAwardData;
    view.getChild('lst_paiming').numItems = data.worldBossRankAward.length;
    showPlace(view.getChild('com_my'), ownName(), own?.rank ?? 0, own?.damage);
    PlayerHeadFrameLogic.updateHead(view.getChild('com_my').getChild('com_playerhead'));
    fillRewards(view.getChild('lst_item'), ownReward(true));
    view.getChild('btn_3').showRedPoint(data.IsGetDamageRewards());
  }

  private drawRow(index: number, row: UiOf<'AcEvent/BOSS.lst_paiming_item'>): void {
    const place = this.boss.worldBossRankAward[index];
    row.setPage('c_bg', index % 2);
    showPlace(row, nameWithLegion(place), place.rank, place.damage);
    PlayerHeadFrameLogic.showHeadOf(row.getChild('com_playerhead'), place.headFrame);
    row.offAll(this);
    row.onClick(this, () => openPanel(P.COMMON_PLAYER_INFORMATION, { uid: place.playerUid }));
  }

  // The box, and what is said

  private getBossBox(): void {
    const { boss: data } = this;
    if (data.isFirstServerDayDay()) {
      if (!data.isRecvBox) WorldBossLogic.sendWorldFirstDayReward();
      else if (data.MyBoxReward) openPanel(P.WORLD_BOSS_BOX_RANK);
    }
    if (data.worldBossStatuInfo.state !== BossState.OVER || !data.worldBossInfo?.winPlayerany) return;
    if (data.MyBoxReward) openPanel(P.WORLD_BOSS_BOX_RANK);
    else WorldBossLogic.sendWorldBossGetRandomReward();
  }

  private send(): void {
    const input = this.view.getChild('text_input');
    if (!input.text.trim()) {
      prompt(Text.WRITE_SOMETHING);
      return;
    }
    if (!WorldBossLogic.sendWorldBossSendBulletChat(input.text)) return;
    ChatLogic.drafts.leave(AT_WORLD_BOSS);
    this.showDraft();
  }

  private showDraft(): void {
    const input = this.view.getChild('text_input');
    const draft = ChatLogic.drafts.get(AT_WORLD_BOSS);
    if (draft !== input.text) input.replace(draft);
  }

  private hear({ content, headFrame }: { content: string; headFrame: string }): void {
    this.lines.AddBulletCharShow({ content, headFrame });
  }

  override onHide(): void {
    super.onHide();
    this.battle.clear();
    this.lines.clearBullet();
    this.asked.times = 0;
    for (const panel of [P.WORLD_BOSS_BUFF, P.WORLD_BOSS_RANK, P.WORLD_BOSS_DEAD, P.WORLD_BOSS_BOX_RANK])
      ManageBasis.PanelManage.hidePanel(panel);
  }
}

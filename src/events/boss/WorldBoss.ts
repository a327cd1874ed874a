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
const CHAT_LANES = 9;
const LEAVES_TEXT = 912006;
const KILLED_BY_TEXT = 912025;
const GOT_AWAY_TEXT = 912026;
const BUFF_TEXT = 912046;
const LINE_PAUSE_SETTING = 912019;
const LINES_IN_FLIGHT_SETTING = 912020;
const WORLD_BOSS_EVENT_ID = 2;
const FIRST_DAY = 3;
/** State of the reward box. The values are those of its UI controller `cState`. */
enum BoxLook {
  CLAIMABLE = 1,
  CLAIMED,
}
/** Limit of requests for a revival after each defeat. */
const MOST_REQUESTS = 5;
const CLOSE_DELAY_MS = 200;
/**
 * Test of the device's speed, in milliseconds: it starts `after` opening, `lasts` some time, and finds the device slow
 * if the mean frame takes at least `frame`. Frames over `longest` are ignored, since the page was hidden.
 */
const FRAME_TEST = { after: 500, lasts: 5000, frame: 25, longest: 500 };

/** Dialog of the boss fight, with the attacks of all players, the ranking, the rewards and the chat. */
export class WorldBoss extends QF_Dialog<'AcEvent/BOSS'> {
  private readonly battle: BossBattle;
  private readonly lines: CommonBulletScreen;
  /** Number of requests that were sent for the revival at `reviveTime`. */
  private revivalRequests = { reviveTime: 0, times: 0 };
  private nextLineIndex = 0;
  private lastLineTime = 0;
  private isMeasured = false;

  constructor() {
    super('AcEvent/BOSS');
    const { view } = this;
    this.battle = new BossBattle(view.getChild('com_battle'), () => this.onOwnDefeat());
    this.lines = CommonBulletScreen.setData(CHAT_LANES, view);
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
    this.requestAll();
    this.nextLineIndex = this.lastLineTime = 0;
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
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossSendBulletChatReq, this, this.showLine);
    GameEventManager.on(GameEventType.CHAT_DRAFT_UPDATE, this, this.showDraft);
    ChatLogic.drafts.fieldIsEmpty(AT_WORLD_BOSS);
    this.showDraft();
    if (!this.isMeasured) timer.once(FRAME_TEST.after, this, this.measureFrames);
    GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, this, this.onPanelClosed);
    timer.callLater(this, this.showDead);
    return true;
  }

  /** A closed full-screen panel may have covered the fight: show now if the player's team was defeated. */
  private onPanelClosed({ isFullScreen }: ComponentBasis): void {
    if (isFullScreen) timer.callLater(this, this.showDead);
  }

  override socketReconnect(): void {
    this.requestAll();
  }

  private requestAll(): void {
    WorldBossLogic.sendWorldBossGetInto();
    WorldBossLogic.sendWorldBossInit();
    WorldBossLogic.sendWorldBossRankAward();
  }

  /** Measures the speed of the device. On a slow one, the heroes of other players are hidden. */
  private measureFrames(): void {
    this.isMeasured = true;
    const times: number[] = [];
    const noteFrame = () => stage.lastFrameMs < FRAME_TEST.longest && times.push(stage.lastFrameMs);
    timer.frameLoop(1, this, noteFrame);
    timer.once(FRAME_TEST.lasts, this, () => {
      timer.clear(this, noteFrame);
      const mean = times.reduce((sum, time) => sum + time, 0) / Math.max(1, times.length);
      if (mean >= FRAME_TEST.frame) this.view.getChild('btn_check').selected = true;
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
    this.battle.hidesOthers = this.view.getChild('btn_check').selected;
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

  // State of the fight, which is updated five times a second

  private TimeUp(): void {
    const { boss: data, view } = this;
    const { state, time } = data.worldBossStatuInfo;
    const isFirstDay = data.isFirstServerDayDay();
    if (state === BossState.CLOSED && !isFirstDay) {
      this.closeWithPopups();
      return;
    }
    const killer = data.worldBossInfo?.winPlayerany;
    // If this client has received the killing blow, the animation of that blow removes the boss. Otherwise hide the
    // boss here.
    if (state !== BossState.OVER || !killer || !data.worldBossBattleInfo.get(num(killer.playerUid))?.win)
      this.battle.showBoss(state === BossState.FIGHTS);
    view.setPage('c_status', isFirstDay ? FIRST_DAY : state);
    view.setPage('c_dead', this.battle.isBossThere);
    const mayBegin = state === BossState.FIGHTS && !data.MyRankAwardData;
    view.getChild('btn_attack').visible = view.getChild('ani_attack').visible = mayBegin;
    const timeLeft = Math.max(0, time - CharData.time);
    const name = view.getChild('text_name').text;
    view.getChild('text_time').text = TemplateReader.getLanguageById2(
      LEAVES_TEXT,
      TimeUtil.numberToTime(timeLeft),
      name,
    );
    if (state === BossState.WAITS) this.countDown(Math.ceil(timeLeft));
    if (isFirstDay) this.showFirstDay();
    else if (state === BossState.OVER) this.showEnd();
    const [[, buff]] = data.BuffDaraMap.get(BossActivityID.WMAPBoss)!;
    const bought = data.worldBossInfo?.buffCount ?? 0;
    view.getChild('btn_2').getChild('text_buff').text = TemplateReader.getLanguageById2(
      BUFF_TEXT,
      `${(buff / 100) * bought}%`,
    );
    view.getChild('btn_1').setPage('c_selected', data.MyAutoBuy);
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
    const [second, minute, hour] = TemplateReader.getTemplateById(
      TemplateReader.EVENT,
      WORLD_BOSS_EVENT_ID,
    )!.openTime.split(' ');
    const left = TimeUtil.getTimeStamp(hour, minute, second) - CharData.getCurServerTime();
    this.view.setPage('c_time', 0);
    this.view.getChild('text_comeTime').text = ComFunConfig.frameTime(left);
    this.showBox(this.boss.isRecvBox ? BoxLook.CLAIMED : BoxLook.CLAIMABLE);
  }

  private showEnd(): void {
    const { view, boss: data } = this;
    const killer = data.worldBossInfo?.winPlayerany;
    view.getChild('com_box').visible = !!killer;
    if (killer) this.showBox(data.MyBoxReward ? BoxLook.CLAIMED : BoxLook.CLAIMABLE);
    view.getChild('text_killer').text = killer
      ? TemplateReader.getLanguageById2(KILLED_BY_TEXT, killer.name)
      : TemplateReader.getLanguageById(GOT_AWAY_TEXT);
    view.getChild('btn_auction').setPage('c_anishow', AuctionData.inst.IsAuctionOpen());
    const said = data.worldBossInfo?.bulletChat[this.nextLineIndex];
    const isQuiet = this.lines.bulletNum <= numberSetting(LINES_IN_FLIGHT_SETTING);
    if (
      !said ||
      this.battle.isBossThere ||
      !isQuiet ||
      CharData.time <= this.lastLineTime + numberSetting(LINE_PAUSE_SETTING)
    )
      return;
    this.showLine(said);
    this.nextLineIndex++;
    this.lastLineTime = CharData.time;
  }

  private showBox(look: BoxLook): void {
    const box = this.view.getChild('com_box');
    box.setPage('cState', look);
    for (const name of ['box', 'bg'] as const) {
      const sign = box.getTransition(name);
      if (look === BoxLook.CLAIMABLE && !sign.playing) sign.play(undefined, -1);
      if (look === BoxLook.CLAIMED) sign.stop();
    }
  }

  // The player's own attacks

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
      this.openTeam(
        Callback.of(null, () => timer.once(CLOSE_DELAY_MS, WorldBossLogic, WorldBossLogic.sendWorldBossAttack)),
      );
  }

  /** Seconds until the player may attack again, and whether his last attack has been shown. */
  private get waitingTime(): { left: number; isShown: boolean } {
    const { worldBossInfo, ResurrectionTime, Hero_Total_Time } = this.boss;
    const left = (worldBossInfo?.reviveTime ?? 0) - CharData.time;
    return { left, isShown: Math.ceil(left) <= ResurrectionTime - Hero_Total_Time };
  }

  private get isInFight(): boolean {
    return this.boss.worldBossStatuInfo.state === BossState.FIGHTS && !!this.boss.worldBossInfo?.reviveTime;
  }

  private showDead(): void {
    if (this.visible && this.isInFight && this.waitingTime.isShown) openPanel(P.WORLD_BOSS_DEAD);
  }

  private onOwnDefeat(): void {
    if (!this.boss.MyAutoBuy && this.visible) openPanel(P.WORLD_BOSS_DEAD);
  }

  /** Revives the player's team automatically if he has chosen this. */
  private StatusUp(): void {
    if (!this.isInFight) return;
    const { left, isShown } = this.waitingTime;
    if (this.boss.MyAutoBuy) {
      if (!isShown) return;
      if (left > 0 && CharData.gold < this.boss.getGoldCount()) this.askForGold();
      else this.revive(left > 0 ? Revival.PAID : Revival.FREE);
    } else if (this.boss.MyAutoResurre && left <= 0) this.revive(Revival.FREE);
  }

  private revive(type: Revival): void {
    const { reviveTime } = this.boss.worldBossInfo!;
    if (this.revivalRequests.reviveTime !== reviveTime) this.revivalRequests = { reviveTime, times: 0 };
    if (this.revivalRequests.times >= MOST_REQUESTS || !ManageBasis.GameSocket.isAlive()) return;
    if (WorldBossLogic.sendWorldBossRevivePlayer(type)) this.revivalRequests.times++;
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

  // Damage ranking beside the fight

  private RankUpData(): void {
    const { view, boss: data } = this;
    const ownEntry = data.MyRankAwardData;
    view.getChild('lst_paiming').numItems = data.worldBossRankAward.length;
    showPlace(view.getChild('com_my'), ownName(), ownEntry?.rank ?? 0, ownEntry?.damage);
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

  // Reward box and chat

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
    ChatLogic.drafts.remove(AT_WORLD_BOSS);
    this.showDraft();
  }

  private showDraft(): void {
    const input = this.view.getChild('text_input');
    const draft = ChatLogic.drafts.get(AT_WORLD_BOSS);
    if (draft !== input.text) input.replace(draft);
  }

  private showLine({ content, headFrame }: { content: string; headFrame: string }): void {
    this.lines.AddBulletCharShow({ content, headFrame });
  }

  override onHide(): void {
    super.onHide();
    this.battle.clear();
    this.lines.clearBullet();
    this.revivalRequests.times = 0;
    for (const panel of [P.WORLD_BOSS_BUFF, P.WORLD_BOSS_RANK, P.WORLD_BOSS_DEAD, P.WORLD_BOSS_BOX_RANK])
      ManageBasis.PanelManage.hidePanel(panel);
  }
}

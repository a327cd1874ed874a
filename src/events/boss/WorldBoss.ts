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
import { AuctionData } from '../../shop/auction/AuctionData';
import { ChatLogic } from '../../social/ChatLogic';
import { needText } from '../../social/needText';
import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CommonBulletScreen } from '../../ui/widgets/CommonBulletScreen';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { BossActivityID } from './bossRules';
import { BossBattle } from './BossBattle';
import { BossLook } from './BossFigure';
import { drawHpBar } from './hpBar';
import { nameWithLegion, ownName, ownReward, showPlace } from './bossLines';
import { BossState, WorldBossData } from '../WorldBossData';
import { Revival, WorldBossLogic } from '../WorldBossLogic';
import { AT_WORLD_BOSS, sendWorldBossSendBulletChat } from './bossChat';
import { askAutoBuy } from './askAutoBuy';

// Dialog of the fight against the world boss, whom all players of the server attack at the same time. A player's team
// attacks for some seconds and is then defeated. It can attack again after a waiting time, or at once for gold.
//
// `TimeUp` runs several times a second and shows the stage of the fight: the countdown before it, the fight itself
// (`BossBattle`), and afterwards who has killed the boss, with a reward box for all players.

const { API } = Proto;
const { COMBAT_TYPE_WORLDBOSS: BOSS_FIGHT_TYPE } = BattleType;
const CHAT_LANES = 9;
const LEAVES_IN_TEXT = 912006;
const KILLED_BY_TEXT = 912025;
const GOT_AWAY_TEXT = 912026;
const BOUGHT_BUFF_TEXT = 912046;
const LINE_PAUSE_SETTING = 912019;
const LINES_IN_FLIGHT_SETTING = 912020;
const WORLD_BOSS_EVENT_ID = 2;
/** Page of `c_status` on the server's first day. The other pages are those of `BossState`. */
const FIRST_DAY_PAGE = 3;
const SECONDS_IN_LARGE_DIGITS = 60;
const SECONDS_WITH_PULSE = 3;
/** Looks of the countdown to the fight. The values are those of the UI controller `c_time`. */
enum Countdown {
  CLOCK,
  LARGE_DIGITS,
  PULSING,
}

/** State of the reward box. The values are those of its UI controller `cState`. */
enum BoxLook {
  CLAIMABLE = 1,
  CLAIMED,
}

/** Limit of requests for a revival after each defeat. */
const MOST_REVIVAL_REQUESTS = 5;
/** Delay after the player has chosen his team, in which the window of the team closes. */
const MS_UNTIL_ATTACK = 200;

/**
 * Test of the device's speed, in milliseconds: it starts `after` opening, `lasts` some time, and finds the device slow
 * if the mean frame takes at least `frame`. Frames over `longest` are ignored, since the page was hidden.
 */
const FRAME_TEST = { after: 500, lasts: 5000, frame: 25, longest: 500 };

function countdownLook(secondsLeft: number): Countdown {
  if (secondsLeft <= SECONDS_WITH_PULSE) return Countdown.PULSING;
  return secondsLeft <= SECONDS_IN_LARGE_DIGITS ? Countdown.LARGE_DIGITS : Countdown.CLOCK;
}

/** Dialog of the boss fight, with the attacks of all players, the ranking, the rewards and the chat. */
export class WorldBoss extends QF_Dialog<'AcEvent/BOSS'> {
  private readonly battle: BossBattle;
  private readonly chatLines: CommonBulletScreen;
  /** Number of requests that were sent for the revival at `reviveTime`. */
  private revivalRequests = { reviveTime: 0, times: 0 };
  private nextChatLineIndex = 0;
  private lastChatLineTime = 0;
  private isDeviceMeasured = false;

  constructor() {
    super('AcEvent/BOSS');
    const { view } = this;
    this.battle = new BossBattle(view.getChild('com_battle'), () => this.onOwnDefeat());
    this.chatLines = CommonBulletScreen.setData(CHAT_LANES, view);
    view.getChild('lst_paiming').setRenderer(this, this.drawRankedPlayer);
    view.getChild('lst_paiming').setVirtual();
    view.getChild('btn_attack').onClick(this, this.Attack);
    view.getChild('btn_4').onClick(this, this.openTeamSelection, [null]);
    view.getChild('btn_2').onClick(this, () => openPanel(P.WORLD_BOSS_BUFF));
    view.getChild('btn_3').onClick(this, () => openPanel(P.WORLD_BOSS_RANK));
    view.getChild('btn_killAward').onClick(this, () => openPanel(P.WORLD_BOSS_KILLAWARD));
    view.getChild('btn_auction').onClick(this, () => openPanel(P.AUCTION));
    view.getChild('btn_1').onClick(this, this.ShowDesd);
    view.getChild('com_box').onClick(this, this.getBossBox);
    const input = view.getChild('text_input');
    input.on('change', this, () => ChatLogic.drafts.set(AT_WORLD_BOSS, input.text));
    view.getChild('btn_send').onClick(this, this.sendChatLine);
  }

  private get fight(): WorldBossData {
    return WorldBossData.inst;
  }

  /** Shows the fight as this client knows it, and requests its current state. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    if (!this.fight.worldBossInfo) return false;
    this.requestAll();
    this.nextChatLineIndex = this.lastChatLineTime = 0;
    this.chatLines.resetBulletNum(0);
    this.UpData();
    for (const attack of this.fight.worldBossBattleInfo.values()) this.battle.add(attack);
    this.startUpdates();
    this.restoreUnsentMessage();
    // On a slow device, the heroes of other players will be hidden.
    if (!this.isDeviceMeasured) timer.once(FRAME_TEST.after, this, this.measureFrames);
    GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, this, this.onPanelClosed);
    // The player's team may have been defeated before he opened this window.
    timer.callLater(this, this.showDead);
    return true;
  }

  /** Shows a chat message that could not be sent in the input again. */
  private restoreUnsentMessage(): void {
    ChatLogic.drafts.fieldIsEmpty(AT_WORLD_BOSS);
    this.showChatDraft();
  }

  /** From now on, the window follows the time and the messages from the server. */
  private startUpdates(): void {
    timer.loop(200, this, this.TimeUp);
    timer.loop(500, this, this.StatusUp);
    timer.frameLoop(1, this, this.everyFrame);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossInitReq, this, this.UpData);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossAttackReq, this, this.showAttack);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossRankAwardReq, this, this.RankUpData);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossGetRewardReq, this, this.RankUpData);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossSendBulletChatReq, this, this.showChatLine);
    GameEventManager.on(GameEventType.CHAT_DRAFT_UPDATE, this, this.showChatDraft);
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
    this.isDeviceMeasured = true;
    const frameTimes: number[] = [];
    // Ignores frames that took very long, because the page was hidden meanwhile.
    const noteFrame = () => stage.lastFrameMs < FRAME_TEST.longest && frameTimes.push(stage.lastFrameMs);
    timer.frameLoop(1, this, noteFrame);
    timer.once(FRAME_TEST.lasts, this, () => {
      timer.clear(this, noteFrame);
      const meanFrameMs = frameTimes.reduce((sum, time) => sum + time, 0) / Math.max(1, frameTimes.length);
      const isSlow = meanFrameMs >= FRAME_TEST.frame;
      const hideOthersSwitch = this.view.getChild('btn_check');
      if (isSlow) hideOthersSwitch.selected = true;
    });
  }

  /** Shows the boss, his health, the ranking and the state of the fight. */
  private UpData(): void {
    const info = this.fight.worldBossInfo!;
    const boss = TemplateReader.getTemplateById(TemplateReader.BOSS, info.bossId);
    this.view.getChild('text_name').text = boss?.name ?? '';
    this.view.getChild('text_lv').text = `${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${boss?.lv ?? ''}`;
    this.battle.boss.setHero(info.heroId);
    this.RankUpData();
    this.HpUpData();
    this.TimeUp();
    this.StatusUp();
  }

  private everyFrame(): void {
    this.battle.hidesOthers = this.view.getChild('btn_check').selected;
    this.battle.update(CharData.time);
  }

  /** Called when any player has attacked the boss. */
  private showAttack(report: Reply<'ProtoWorldBoss_WorldBossAttackReq'>): void {
    this.HpUpData();
    const attack = this.fight.worldBossBattleInfo.get(Number(report.playerUid));
    if (attack) this.battle.add(attack);
    this.RankUpData();
  }

  /** Shows the boss's health as bars and, from the beginning of the fight, as numbers. */
  private HpUpData(): void {
    const { minHp: health, maxHp: fullHealth } = this.fight.worldBossInfo!;
    const bar = this.view.getChild('bar_hp');
    drawHpBar(bar, this.fight.getBossHpBar((100 * health) / fullHealth));
    const isStillToCome = this.fight.worldBossStatuInfo.state === BossState.WAITS;
    bar.getChild('text_hp').text = isStillToCome ? '' : `${Math.floor(health)}/${Math.floor(fullHealth)}`;
  }

  // State of the fight, which is updated five times a second

  /** Shows the stage of the fight: before it, during it, or after it. Closes the window when the event is over. */
  private TimeUp(): void {
    const { state, time: endOfStage } = this.fight.worldBossStatuInfo;
    // On the server's first day the window is open before the event, because it offers a reward box.
    const isFirstDay = this.fight.isFirstServerDayDay();
    if (state === BossState.CLOSED && !isFirstDay) {
      this.closeWithPopups();
      return;
    }
    this.view.setPage('c_status', isFirstDay ? FIRST_DAY_PAGE : state);
    this.showBoss(state);
    this.showTimeLeft(state, Math.max(0, endOfStage - CharData.time));
    if (isFirstDay) this.showFirstDay();
    else if (state === BossState.OVER) this.showEndOfFight();
    this.showPurchases();
  }

  /**
   * During the fight, shows the boss and the button that starts the player's first attack. Before it, the boss is a
   * dark shape.
   */
  private showBoss(state: BossState): void {
    const { fight: data, view, battle } = this;
    const isFighting = state === BossState.FIGHTS;
    const isAwaited = state === BossState.WAITS || data.isFirstServerDayDay();
    const lookOutsideFight = isAwaited ? BossLook.SHAPE : BossLook.HIDDEN;
    // The animation of his death removes the boss by itself.
    if (!this.hasDeathAnimation(state)) battle.boss.show(isFighting ? BossLook.ALIVE : lookOutsideFight);
    // Despite its name, page 1 of `c_dead` shows the living boss.
    view.setPage('c_dead', battle.boss.isThere);
    // After the first attack, the team attacks again with each revival.
    const hasAttacked = !!data.MyRankAwardData;
    const canStart = isFighting && !hasAttacked;
    view.getChild('btn_attack').visible = view.getChild('ani_attack').visible = canStart;
  }

  /** Shows in how much time the boss leaves or, before the fight, comes. */
  private showTimeLeft(state: BossState, seconds: number): void {
    const { view } = this;
    const bossName = view.getChild('text_name').text;
    const text = TemplateReader.getLanguageById2(LEAVES_IN_TEXT, TimeUtil.numberToTime(seconds), bossName);
    view.getChild('text_time').text = text;
    if (state === BossState.WAITS) this.showCountdown(Math.ceil(seconds));
  }

  /** Whether this client has received the blow that has killed the boss, and so shows how he dies. */
  private hasDeathAnimation(state: BossState): boolean {
    const killer = this.fight.worldBossInfo?.winPlayerany;
    return state === BossState.OVER && !!killer && !!this.fight.worldBossBattleInfo.get(num(killer.playerUid))?.win;
  }

  /** Shows on the buttons what the bought buffs bring, and whether the team revives automatically for gold. */
  private showPurchases(): void {
    const { fight: data, view } = this;
    // Shows only the first of the attributes that buffs raise. The value is in hundredths of a percent.
    const [[, valuePerBuff]] = data.BuffDaraMap.get(BossActivityID.WMAPBoss)!;
    const bought = data.worldBossInfo?.buffCount ?? 0;
    view.getChild('btn_2').getChild('text_buff').text = TemplateReader.getLanguageById2(
      BOUGHT_BUFF_TEXT,
      `${(valuePerBuff / 100) * bought}%`,
    );
    view.getChild('btn_1').setPage('c_selected', data.MyAutoBuy);
  }

  /** Counts down to the beginning of the fight: as a clock, in the last minute in large digits, which pulse at the end. */
  private showCountdown(secondsLeft: number): void {
    const { view } = this;
    view.getChild('text_comeTime').text = TimeUtil.numberToTime(secondsLeft);
    view.getChild('text_comeTime60').text = `${secondsLeft}s`;
    const look = countdownLook(secondsLeft);
    view.setPage('c_time', look);
    const pulse = view.getTransition('ani_time');
    if (look === Countdown.PULSING && !pulse.playing) pulse.play();
  }

  /** On the server's first day: shows when the boss comes, and the reward box that every player can open until then. */
  private showFirstDay(): void {
    // The format is "second minute hour …".
    const [second, minute, hour] = TemplateReader.getTemplateById(
      TemplateReader.EVENT,
      WORLD_BOSS_EVENT_ID,
    )!.openTime.split(' ');
    const secondsLeft = TimeUtil.getTimeStamp(hour, minute, second) - CharData.getCurServerTime();
    this.view.setPage('c_time', Countdown.CLOCK);
    this.view.getChild('text_comeTime').text = ComFunConfig.frameTime(secondsLeft);
    this.showRewardBox(this.fight.isRecvBox ? BoxLook.CLAIMED : BoxLook.CLAIMABLE);
  }

  /** After the fight: shows who has killed the boss, and the players' reward box. If he got away, there is no box. */
  private showEndOfFight(): void {
    const { view, fight: data } = this;
    const killer = data.worldBossInfo?.winPlayerany;
    view.getChild('com_box').visible = !!killer;
    if (killer) this.showRewardBox(data.MyBoxReward ? BoxLook.CLAIMED : BoxLook.CLAIMABLE);
    view.getChild('text_killer').text = killer
      ? TemplateReader.getLanguageById2(KILLED_BY_TEXT, killer.name)
      : TemplateReader.getLanguageById(GOT_AWAY_TEXT);
    view.getChild('btn_auction').setPage('c_anishow', AuctionData.inst.IsAuctionOpen());
    this.repeatChat();
  }

  /** After the fight, the chat lines that players wrote during it cross the screen again, one after another. */
  private repeatChat(): void {
    const nextLine = this.fight.worldBossInfo?.bulletChat[this.nextChatLineIndex];
    const isBossStillVisible = this.battle.boss.isThere;
    if (!nextLine || isBossStillVisible) return;
    const hasRoom = this.chatLines.bulletNum <= numberSetting(LINES_IN_FLIGHT_SETTING);
    const isTooSoon = CharData.time <= this.lastChatLineTime + numberSetting(LINE_PAUSE_SETTING);
    if (!hasRoom || isTooSoon) return;
    this.showChatLine(nextLine);
    this.nextChatLineIndex++;
    this.lastChatLineTime = CharData.time;
  }

  /** Shows the reward box. It shines until the player has claimed it. */
  private showRewardBox(look: BoxLook): void {
    const box = this.view.getChild('com_box');
    box.setPage('cState', look);
    for (const name of ['box', 'bg'] as const) {
      const shine = box.getTransition(name);
      if (look === BoxLook.CLAIMABLE && !shine.playing) shine.repeat();
      if (look === BoxLook.CLAIMED) shine.stop();
    }
  }

  // The player's own attacks

  /** Lets the player choose the heroes who attack the boss. `saved` is called when he has confirmed them. */
  private openTeamSelection(saved: Callback | null): void {
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: BOSS_FIGHT_TYPE,
      aryHero: heroCandidates(),
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      hCallback: saved,
    });
  }

  /** Attacks the boss. A player without a team for this fight first chooses one. */
  private Attack(): void {
    const hasTeam = HeroTeamLogic.getHeroTeam(BOSS_FIGHT_TYPE).some((hero) => hero > 0);
    if (hasTeam) {
      WorldBossLogic.sendWorldBossAttack();
      return;
    }
    const attackSoon = () => timer.once(MS_UNTIL_ATTACK, WorldBossLogic, WorldBossLogic.sendWorldBossAttack);
    this.openTeamSelection(Callback.of(null, attackSoon));
  }

  /** Seconds until the player may attack again, and whether his last attack has been shown. */
  private get waitingTime(): { left: number; isShown: boolean } {
    const { worldBossInfo, ResurrectionTime, Hero_Total_Time: attackSeconds } = this.fight;
    const left = (worldBossInfo?.reviveTime ?? 0) - CharData.time;
    // The waiting time begins together with the attack.
    return { left, isShown: Math.ceil(left) <= ResurrectionTime - attackSeconds };
  }

  /** Whether the fight continues and the player has attacked at least once. */
  private get hasAttacked(): boolean {
    return this.fight.worldBossStatuInfo.state === BossState.FIGHTS && !!this.fight.worldBossInfo?.reviveTime;
  }

  private showDead(): void {
    if (this.visible && this.hasAttacked && this.waitingTime.isShown) openPanel(P.WORLD_BOSS_DEAD);
  }

  /** Offers a revival, unless the player has chosen to be revived for gold automatically. */
  private onOwnDefeat(): void {
    if (!this.fight.MyAutoBuy && this.visible) openPanel(P.WORLD_BOSS_DEAD);
  }

  /**
   * Revives the player's team automatically if he has chosen this: for free after the waiting time (`MyAutoResurre`), or
   * for gold as soon as his last attack has been shown (`MyAutoBuy`).
   */
  private StatusUp(): void {
    if (!this.hasAttacked) return;
    const { MyAutoBuy: revivesForGold, MyAutoResurre: revivesForFree } = this.fight;
    const { left: secondsToWait, isShown: isAttackShown } = this.waitingTime;
    const isFree = secondsToWait <= 0;
    if (revivesForGold) {
      if (isAttackShown) this.reviveAtOnce(isFree);
    } else if (revivesForFree && isFree) this.reviveTeam(Revival.FREE);
  }

  /** Revives the team for gold, unless the waiting time is over and the revival is free. */
  private reviveAtOnce(isFree: boolean): void {
    if (isFree) this.reviveTeam(Revival.FREE);
    else if (CharData.gold >= this.fight.getGoldCount()) this.reviveTeam(Revival.PAID);
    else this.offerGold();
  }

  /**
   * Requests a revival, after which the team attacks again. `StatusUp` repeats this until the server has revived the
   * team, so the number of requests after each defeat is limited.
   */
  private reviveTeam(type: Revival): void {
    const { reviveTime } = this.fight.worldBossInfo!;
    // Each defeat has its own `reviveTime`.
    const isNewDefeat = this.revivalRequests.reviveTime !== reviveTime;
    if (isNewDefeat) this.revivalRequests = { reviveTime, times: 0 };
    if (this.revivalRequests.times >= MOST_REVIVAL_REQUESTS || !ManageBasis.GameSocket.isAlive()) return;
    if (WorldBossLogic.sendWorldBossRevivePlayer(type)) this.revivalRequests.times++;
    ManageBasis.PanelManage.hidePanel(P.WORLD_BOSS_DEAD);
  }

  /** The player has too little gold for the next automatic revival. Automatic revivals stop until he buys gold. */
  private offerGold(): void {
    const isBuyingGold = ManageBasis.PanelManage.IsPanelShow(P.RECHARGE_DLG);
    if (isBuyingGold) return;
    this.fight.MyAutoBuy = false;
    const isShopHidden = SysGameConfig.NOSHOWPAYFLAG;
    if (isShopHidden) {
      prompt(Text.NOT_ENOUGH);
      openPanel(P.WORLD_BOSS_DEAD);
    } else {
      this.askToBuyGold();
    }
  }

  /** If the player buys gold, the automatic revivals continue. Otherwise he chooses again how to revive. */
  private askToBuyGold(): void {
    openPanel(P.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById2(Text.SHORT_OF_GOLD, this.fight.getGoldCount() - CharData.gold),
      okHandler: Callback.of(null, () => {
        openPanel(P.RECHARGE_DLG);
        this.fight.MyAutoBuy = true;
      }),
      cancelHandler: Callback.of(null, () => openPanel(P.WORLD_BOSS_DEAD)),
    });
  }

  /** Button for automatic revivals for gold: turns them off, or asks whether to turn them on. */
  private ShowDesd(): void {
    if (this.fight.MyAutoBuy) {
      this.fight.MyAutoBuy = false;
      prompt(Text.NO_AUTOMATIC_REVIVAL);
      timer.frameOnce(1, this, this.showDead);
    } else if (!CharData.isShortOfGold(this.fight.getGoldCount())) askAutoBuy();
  }

  // Damage ranking beside the fight

  /** Shows the ranking, and below it the player's own rank with its reward. */
  private RankUpData(): void {
    const { view, fight: data } = this;
    const ownEntry = data.MyRankAwardData;
    const ownRow = view.getChild('com_my');
    view.getChild('lst_paiming').numItems = data.worldBossRankAward.length;
    showPlace(ownRow, ownName(), ownEntry?.rank ?? 0, ownEntry?.damage);
    PlayerHeadFrameLogic.updateHead(ownRow.getChild('com_playerhead'));
    fillRewards(view.getChild('lst_item'), ownReward(true));
    view.getChild('btn_3').showRedPoint(data.IsGetDamageRewards());
  }

  private drawRankedPlayer(index: number, row: UiOf<'AcEvent/BOSS.lst_paiming_item'>): void {
    const player = this.fight.worldBossRankAward[index];
    row.setPage('c_bg', index % 2);
    showPlace(row, nameWithLegion(player), player.rank, player.damage);
    PlayerHeadFrameLogic.showHeadOf(row.getChild('com_playerhead'), player.headFrame);
    row.offAll(this);
    row.onClick(this, () => openPanel(P.COMMON_PLAYER_INFORMATION, { uid: player.playerUid }));
  }

  // Reward box and chat

  /**
   * Tap on the reward box. There is one on the server's first day until the boss comes, and one after each fight in
   * which he was killed.
   */
  private getBossBox(): void {
    const { fight: data } = this;
    if (data.isFirstServerDayDay()) this.openFirstDayBox();
    const isBossKilled = data.worldBossStatuInfo.state === BossState.OVER && !!data.worldBossInfo?.winPlayerany;
    if (isBossKilled) this.openBoxAfterFight();
  }

  /** Claims the box or, if the player has already done so, lists what all players have found. */
  private openFirstDayBox(): void {
    const { isRecvBox: hasClaimed, MyBoxReward: ownReward } = this.fight;
    if (!hasClaimed) WorldBossLogic.sendWorldFirstDayReward();
    else if (ownReward) openPanel(P.WORLD_BOSS_BOX_RANK);
  }

  /** Claims the box or, if the player has already done so, lists what all players have found. */
  private openBoxAfterFight(): void {
    const hasClaimed = !!this.fight.MyBoxReward;
    if (hasClaimed) openPanel(P.WORLD_BOSS_BOX_RANK);
    else WorldBossLogic.sendWorldBossGetRandomReward();
  }

  /** Sends the chat line that the player has typed. The field is cleared only if the line was really sent. */
  private sendChatLine(): void {
    const input = this.view.getChild('text_input');
    if (!needText(input.text)) return;
    if (!sendWorldBossSendBulletChat(input.text)) return;
    ChatLogic.drafts.remove(AT_WORLD_BOSS);
    this.showChatDraft();
  }

  /** Shows the player's unsent chat line. A line that did not reach the server returns to the field this way. */
  private showChatDraft(): void {
    const input = this.view.getChild('text_input');
    const draft = ChatLogic.drafts.get(AT_WORLD_BOSS);
    if (draft !== input.text) input.replace(draft);
  }

  private showChatLine({ content, headFrame }: { content: string; headFrame: string }): void {
    this.chatLines.AddBulletCharShow({ content, headFrame });
  }

  /** Closes the windows that belong to the fight too. */
  override onHide(): void {
    super.onHide();
    this.battle.clear();
    this.chatLines.clearBullet();
    this.revivalRequests.times = 0;
    for (const panel of [P.WORLD_BOSS_BUFF, P.WORLD_BOSS_RANK, P.WORLD_BOSS_DEAD, P.WORLD_BOSS_BOX_RANK])
      ManageBasis.PanelManage.hidePanel(panel);
  }
}

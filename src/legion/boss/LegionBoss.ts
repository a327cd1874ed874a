import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { RechargeTab } from '../../core/RechargeTab';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { Proto } from '../../proto/Proto';
import { VipData } from '../../shop/vip/VipData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { BubblePosition } from '../../ui/widgets/CommonBoxReviewData';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { LegionBossData } from '../LegionBossData';
import { LegionBossLogic } from '../LegionBossLogic';
import { LegionData } from '../LegionData';
import { BossRanking, LegionBossParam } from './bossRecords';
import { highestBox, type Box, BOXES, BossLook, bossLook } from './bossRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { clamp } from '../../engine/clamp';
import { LegionBossMainInfo } from '../LegionBossMainInfo';

const { API } = Proto;
const ATTACKS_A_DAY_SETTING = 601006;
const HEROES_TEXT = 106116;
const NOTHING_READY_TEXT = 106118;
const HELP_TEXT = 9900021;
const BATTLE_TYPE = BattleType.COMBAT_TYPE_LEGION_BOSS;
const ATTACK_PURCHASES = 'buyLegionBoss';
/** Smallest gap between two bosses of the list. */
const LEAST_GAP = 8;
const LEADERS_SHOWN = 3;
const DROP_SLOTS = ['com_item1', 'com_item2', 'com_item3'] as const;
/** Fourth field in the text of a reward that a holiday event adds. Other rewards do not have this value. */
const HOLIDAY_FIELD = '-1';
/** Corner mark of such a reward. */
const HOLIDAY_MARK = 1;
const MOST_WAIT_MS = 10_000;
const PERCENT_PER_BOX = 100 / BOXES.length;

type Cell = UiOf<'Legion/com_boss_main.lst_monster_item'>;

/** Pages of the controller `c_name`: which legions fight a boss. */
enum Fighters {
  NONE,
  ONE,
  /** The two best ones are shown. */
  SEVERAL,
  /** No legion fights the boss now, but some have already beaten it. */
  HAVE_PASSED,
}

/** Pages of the controller `c_get` of a reward box. */
enum BoxState {
  CLOSED,
  CLAIMABLE,
  CLAIMED,
}

/**
 * The legion's bosses of the week, which are fought one after another. The list shows all of them, and `MonsterUpData`
 * the selected one with its drops, its reward boxes and the button to attack.
 *
 * The window opens only when its data have arrived: `onDisplay` requests them and returns false, and the reply opens
 * the window again (`ShowBossPanel`).
 */
export class LegionBoss extends QF_Dialog<'Legion/com_boss_main'> {
  /** Index of the selected boss. */
  private selected = 0;
  private readonly chat = new ManageBasis.classes.ChatSimple(this.view.getChild('gro_chat'));
  /** Code of the request whose reply opens this window. */
  private awaitedCode = 0;

  constructor() {
    super('Legion/com_boss_main');
    const { view } = this;
    const bosses = view.getChild('lst_monster');
    bosses.setVirtual();
    bosses.setRenderer(this, this.ShowMonsterInfo);
    bosses.scrollPane?.on('scroll', this, this.MonsterScroll);

    const legions = view.getChild('lst_legion');
    legions.setRenderer(this, this.drawLegion);
    legions.on('clickitem', this, this.showLegions);

    view.getChild('btn_list').onClick(this, this.showLegions);
    view.getChild('btn_demegeRank').onClick(this, LegionBossLogic.sendFactionBossGetInjuryRankInfo);
    view.getChild('btn_left').onClick(this, this.LeftBtnFun);
    view.getChild('btn_right').onClick(this, this.RightBtnFun);
    view.getChild('btn_add').onClick(this, this.AddCount);
    view.getChild('btn_receive').onClick(this, this.AllReceive);
    view.getChild('btn_start').onClick(this, this.StartAttack);
    view.getChild('com_bubble').onClick(this, this.OneReceive, [BOXES.at(-1)!]);

    for (const box of BOXES) {
      const button = view.getChild(`com_box${box}`);
      button.title = `${PERCENT_PER_BOX * box}%`;
      button.onClick(this, this.OneReceive, [box]);
    }
  }

  /**
   * Shows the bosses that the legion fights this week. Returns false if their data has not arrived yet: the window
   * opens as soon as it has.
   */
  override onDisplay(record: ComPublicData | null = null): boolean {
    if (!LegionData.isHaveLegion()) {
      prompt(Text.MEMBERS_ONLY);
      return false;
    }
    if (!this.loadData(record as LegionBossParam | null)) return false;
    super.onDisplay(record);

    for (const code of [
      API.ProtoFactionBoss_FactionBossDrawRewardReq,
      API.ProtoFactionBoss_FactionBossGetFactionBossRankInfoReq,
      API.ProtoFactionBoss_FactionBossGetMainInfoReq,
      API.ProtoFactionBoss_FactionBossValidBattleReq,
      API.ProtoCampaign_CampaignTogetherBuyPurchaseReq,
    ])
      GameEventManager.onMsg(code, this, this.updateSoon);
    GameEventManager.onMsg(API.ProtoFactionBoss_FactionBossGetInjuryRankInfoReq, this, this.showPlayers);
    GameEventManager.on(E.LEGION_EXIT, this, this.closeWithPopups);

    this.chat.onDisplay();
    // Selects the first boss with unopened boxes, or the current boss. After a return from another window, the same
    // boss stays selected and the list stays where it was.
    const isReturn = !!record?.isPanelBack;
    if (!isReturn) this.selected = this.getPositionIdx();
    this.fitBosses();
    this.view.getChild('lst_monster').numItems = this.rows.length;
    if (!isReturn) this.scrollToView();
    this.init();
    return true;
  }

  /**
   * Requests the latest data, unless the window opens because it has just arrived (`isSend` is false). Returns whether
   * the window can open now.
   */
  private loadData(param: LegionBossParam | null): boolean {
    if (param?.isSend !== false) this.requestData();
    // The record may be used again for the next opening.
    if (param) param.isSend = true;
    this.stopWaiting();
    const missingReply = missingData();
    if (missingReply) this.waitFor(missingReply);
    return !missingReply;
  }

  private requestData(): void {
    LegionBossLogic.sendFactionBossGetFactionBossRankInfo();
    LegionBossLogic.sendFactionBossGetMainInfo(true);
  }

  protected override onNewDay(): void {
    this.requestData();
  }

  override socketReconnect(): void {
    LegionBossLogic.sendFactionBossGetMainInfo(true);
  }

  // Waiting for the data before the window opens

  /**
   * Opens the window when the reply to this request has arrived, unless that takes too long or the player goes
   * elsewhere.
   */
  private waitFor(code: number): void {
    this.awaitedCode = code;
    GameEventManager.onMsg(code, this, this.ShowBossPanel);
    GameEventManager.on(E.REQUEST_FAILED, this, (failed: number) => {
      if (failed === this.awaitedCode) this.stopWaiting();
    });
    GameEventManager.on(E.SCENE_CHANGE_BEGIN, this, this.stopWaiting);
    timer.once(MOST_WAIT_MS, this, this.stopWaiting);
  }

  private stopWaiting(): void {
    GameEventManager.offAllCaller(this);
    timer.clear(this, this.stopWaiting);
  }

  private ShowBossPanel(): void {
    this.stopWaiting();
    openPanel(P.LEGION_LIST_BOSS, { isSend: false });
  }

  /** Widens the gaps between the bosses, so that no boss is cut off. The arrow stands in the gap after the last one. */
  private fitBosses(): void {
    const list = this.view.getChild('lst_monster');
    const bossWidth = list.roomFor(1).width;
    const visibleCount = Math.max(1, Math.floor(list.width / (bossWidth + LEAST_GAP)));
    list.columnGap = list.width / visibleCount - bossWidth;
  }

  /** Index of the first killed boss with unopened boxes, otherwise of the current boss. */
  private getPositionIdx(): number {
    const { instId, reward } = this.info;
    for (let boss = 0; boss < instId; boss++) if (BOXES.some((box) => !reward[boss]?.[box])) return boss;
    return instId;
  }

  /**
   * Scrolls to a boss. Without `index`, scrolls to the selected one. If the legion may kill no more bosses today, the
   * boss before it is visible too.
   */
  private scrollToView(index?: number): void {
    const bossesBefore = LegionBossData.RemainingkillNum() ? 0 : 1;
    this.scrollTo(index ?? Math.max(0, this.selected - bossesBefore), false);
  }

  private scrollTo(index: number, animated: boolean): void {
    const last = this.rows.length - 1;
    this.view.getChild('lst_monster').scrollToView(clamp(index, 0, last), animated, true);
  }

  private updateSoon(): void {
    timer.callLater(this, this.init);
  }

  /** Redraws the number of attacks, since a higher VIP level allows more. */
  protected override belongingsChanged(): void {
    this.draw();
  }

  private init(): void {
    this.draw();
    ManageBasis.PanelManage.hidePanel(P.LEGION_LIST_BOSS_RANKTIPS);
  }

  /** Redraws the remaining attacks, the list of bosses, the leading legions and the selected boss. */
  private draw(): void {
    const { view } = this;
    const attacksLeft = LegionBossData.attacksLeft();
    const canBuy = canBuyAttacks();
    view.getChild('text_num').text = `${attacksLeft}/${numberSetting(ATTACKS_A_DAY_SETTING)}`;
    view.getChild('lst_monster').refreshVirtualList();
    view.getChild('lst_legion').numItems = LEADERS_SHOWN;
    view.getChild('btn_add').enabled = canBuy;
    const needsAttacks = !attacksLeft && LegionBossData.canKillBoss();
    view.getChild('btn_add').setPage('c_ani', canBuy && needsAttacks);
    this.MonsterUpData();
    // Updates the arrows beside the list, whose red dots may have changed.
    this.MonsterScroll();
  }

  // List of the bosses

  /** Draws a boss in the list: its picture, its state, its remaining health and the legions that fight it. */
  private ShowMonsterInfo(index: number, cell: Cell): void {
    const { instId: currentBoss, ratio: percentLost, BInstanceData } = this.info;
    const killsLeftToday = LegionBossData.RemainingkillNum();
    const look = bossLook(index, currentBoss, percentLost, killsLeftToday);
    const boss = BInstanceData[index];
    cell.name = `boss_${index}`;
    cell.getChild('text_monName').text = boss?.name ?? '';
    cell.getChild('lod_monster').url = boss ? ResConfig.getHeroHalfUrl(boss.leader) : '';
    // The selected boss has page 0.
    cell.setPage('c_select', index !== this.selected);
    cell.setPage('c_monster', look);
    const healthBar = cell.getChild('bar_blood');
    healthBar.max = 100;
    healthBar.value = this.healthPercent(index, look);
    cell.getChild('text_state1').text = `${Math.ceil(healthBar.value)}%`;

    // The two best legions whose current boss is this one, with the health that it has lost against them.
    const legionsByBoss = LegionBossData.BossRankinfoArr ?? {};
    const [first, second] = legionsByBoss[index] ?? [];
    cell.setPage('c_name', fightersOf(index, legionsByBoss));
    cell.getChild('text_name1').text = first?.name ?? '';
    cell.getChild('text_name1_1').text = `${first?.ratio ?? 0}%`;
    cell.getChild('text_name2').text = second?.name ?? '';
    cell.getChild('text_name2_1').text = `${second?.ratio ?? 0}%`;

    cell.getChild('lod_monster').showRedPoint(LegionBossData.IsOpenCollection(index));
    cell.offAll(this);
    cell.onClick(this, this.onClickMonster, [index, cell]);
  }

  /** Health that a boss shows, in percent. A boss that the legion has reached but cannot fight now shows none. */
  private healthPercent(boss: number, look: BossLook): number {
    const { instId: currentBoss, ratio: percentLost } = this.info;
    const isReached = boss <= currentBoss;
    if (!isReached) return 100;
    return look === BossLook.FOUGHT ? 100 - percentLost : 0;
  }

  /** Selects a boss. A tap on the selected boss lists the legions that fight it. */
  private onClickMonster(index: number, cell: Cell): void {
    if (index === this.selected) {
      openPanel(P.LEGION_LIST_BOSS_RANKTIPS, { Idx: index, MonCom: cell });
      return;
    }
    this.onClickMonsterEnd(index);
  }

  private onClickMonsterEnd(index: number): void {
    this.selected = clamp(index, 0, this.rows.length - 1);
    ManageBasis.PanelManage.hidePanel(P.LEGION_LIST_BOSS_RANKTIPS);
    this.view.getChild('lst_monster').refreshVirtualList();
    this.MonsterUpData();
  }

  /** Index of the first visible boss, and of the first one after the last fully visible boss. */
  private getBossLRIdx(): [left: number, right: number] {
    const list = this.view.getChild('lst_monster');
    const firstVisible = list.getFirstChildInView();
    const bossWidth = list.roomFor(1).width + list.columnGap;
    // The last boss needs no gap after it.
    const visibleCount = Math.max(1, Math.floor((list.width + list.columnGap) / bossWidth));
    return [firstVisible, Math.min(this.rows.length, firstVisible + visibleCount)];
  }

  private LeftBtnFun(): void {
    const [left, right] = this.getBossLRIdx();
    ManageBasis.PanelManage.hidePanel(P.LEGION_LIST_BOSS_RANKTIPS);
    if (left > 0) this.scrollTo(left - (right - left) + 1, true);
  }

  private RightBtnFun(): void {
    const [left, right] = this.getBossLRIdx();
    ManageBasis.PanelManage.hidePanel(P.LEGION_LIST_BOSS_RANKTIPS);
    if (left < this.rows.length - 1) this.scrollTo(right - 1, true);
  }

  /** After scrolling, shows the arrows to the bosses on both sides. They have a red dot if there are boxes to open. */
  private MonsterScroll(): void {
    const { view } = this;
    const [firstVisible, firstAfter] = this.getBossLRIdx();
    const hasBox = (from: number, to: number) =>
      this.rows.some((_row, boss) => boss >= from && boss < to && LegionBossData.IsOpenCollection(boss));
    view.getChild('btn_left').visible = view.getChild('img_left').visible = firstVisible > 0;
    view.getChild('btn_right').visible = view.getChild('img_right').visible = firstAfter < this.rows.length;
    view.getChild('btn_left').showRedPoint(hasBox(0, firstVisible));
    view.getChild('btn_right').showRedPoint(hasBox(firstAfter, this.rows.length));
  }

  // Details of the selected boss

  /** Health that the selected boss has lost, in whole percent. */
  private get progress(): number {
    const { instId: currentBoss, ratio } = this.info;
    if (this.selected === currentBoss) return ratio;
    return this.selected < currentBoss ? 100 : 0;
  }

  /**
   * Shows the selected boss: what it drops, which heroes may fight it, its reward boxes and the button to attack it.
   */
  private MonsterUpData(): void {
    const { view, selected } = this;
    const row = this.rows[selected];
    if (!row) return;
    this.drawDrops();
    const hasBox = LegionBossData.IsOpenCollection(selected);
    view.getChild('btn_receive').enabled = hasBox;
    view.getChild('btn_receive').showRedPoint(hasBox);
    view.getChild('text_limit').text = TemplateReader.getLanguageById(HEROES_TEXT) + row.bantxt;

    // The health that the boss has lost, and the boxes that this has opened.
    const { progress, info } = this;
    const bar = view.getChild('bar_progress');
    bar.max = 100;
    bar.value = progress;
    view.getChild('text_killed').text = `${progress}%`;
    for (const box of BOXES) view.getChild(`com_box${box}`).setPage('c_get', this.stateOfBox(box));

    // The player can attack only the current boss, while he has attacks left and the legion may still kill it today.
    const isFought = selected === info.instId && info.ratio < 100 && LegionBossData.attacksLeft() > 0;
    const killsLeftToday = LegionBossData.RemainingkillNum();
    const canStart = isFought && info.battle && killsLeftToday > 0;
    view.setPage('c_state', isFought && !info.battle);
    view.getChild('btn_start').enabled = canStart;
    view.getChild('btn_start').showRedPoint(canStart && LegionBossData.isCanAttack());

    // The bubble above the last box shows its best reward, the last one of "type:item:count,…".
    const bestReward = splitList(row.reward4).at(-1)?.split(':')[1] ?? '';
    view.getChild('com_bubble').getChild('icon').url = ResConfig.getUItemIconUrl(bestReward);
  }

  /** Shows what the player gets for an attack on the selected boss, with the rewards that a holiday event adds. */
  private drawDrops(): void {
    const { view, selected, info } = this;
    const drop = info.BInstanceData[selected]?.dropItem ?? '';
    // Empty, or a list that begins with ",", so that it can be appended.
    const holidayRewards = ManageBasis.classes.ActivityLogic?.getActivityHolidayWelfare() ?? '';
    const drops = splitList(drop + holidayRewards);
    // A boss drops two items. The third one comes from the holiday event.
    const hasThirdDrop = drops.length > 2;
    view.setPage('c_holiday', hasThirdDrop);
    DROP_SLOTS.forEach((name, i) => {
      const slot = view.getChild(name);
      slot.visible = !!drops[i];
      if (!drops[i]) return;
      // "type:id:count", with a fourth field if a holiday event adds the reward.
      const [, , , addedBy] = drops[i].split(':');
      ComSlot.setComSlot(slot, drops[i]).setAngleMark(addedBy === HOLIDAY_FIELD ? HOLIDAY_MARK : 0);
    });
  }

  /** State of a reward box of the selected boss. */
  private stateOfBox(box: Box): BoxState {
    const isClaimed = this.info.reward[this.selected]?.[box];
    if (isClaimed) return BoxState.CLAIMED;
    return box <= highestBox(this.progress) ? BoxState.CLAIMABLE : BoxState.CLOSED;
  }

  /** Opens a reward box of the selected boss. If it is still closed or already empty, only shows its content. */
  private OneReceive(box: Box): void {
    const { selected } = this;
    if (this.stateOfBox(box) === BoxState.CLAIMABLE) {
      LegionBossLogic.sendFactionBossDrawReward(selected, box);
      return;
    }
    openPanel(P.COMMON_BOXREVIEW, {
      reward: this.rows[selected][`reward${box}`],
      ArrowState: BubblePosition.BELOW,
      BoxCom: this.view.getChild(`com_box${box}`),
    });
  }

  private AllReceive(): void {
    if (LegionBossData.IsOpenCollection(this.selected)) LegionBossLogic.sendFactionBossDrawReward(this.selected);
    else prompt(NOTHING_READY_TEXT);
  }

  /** Lets the player choose his heroes, then attacks the current boss. The boss excludes some heroes. */
  private StartAttack(): void {
    const { instId: currentBoss } = this.info;
    const { ban, bantxt } = this.rows[currentBoss];
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: BATTLE_TYPE,
      strBan: ban,
      strBanTip: bantxt,
      aryHero: heroCandidates(ban),
      hCallback: Callback.of(null, () => LegionBossLogic.attack(currentBoss)),
    });
  }

  /** Sells further attacks for today. If the player has bought all that his VIP level allows, offers a higher level. */
  private AddCount(): void {
    if (!LegionBossData.canKillBoss()) {
      prompt(Text.BOSS_AWAY);
      return;
    }
    if (VipData.getBuyCount(BATTLE_TYPE) < VipData.getVipAnyTimes(ATTACK_PURCHASES)) {
      openPanel(P.COMMON_BUY_COUNT, { nPurchaseID: BATTLE_TYPE });
      return;
    }
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      title: TemplateReader.getLanguageById(Text.VIP),
      content: TemplateReader.getLanguageById(Text.MORE_WITH_VIP),
      rightBtn: TemplateReader.getLanguageById(Text.VIP),
      okHandler: Callback.of(null, () => openPanel(P.RECHARGE_DLG, { tab: RechargeTab.VIP })),
    });
  }

  // Leading legion, and the rankings of legions and players

  private drawLegion(index: number, item: UiOf<'Legion/com_boss_main.lst_legion_item'>): void {
    const leader = LegionBossData.BossRankinfoAr?.[index];
    item.getChild('title').text = leader
      ? (LegionData.getLegionSimpleInfo(leader.fUid)?.strName ?? leader.name)
      : TemplateReader.getLanguageById(Text.NONE_YET);
  }

  private showLegions(): void {
    openPanel(P.LEGION_LIST_BOSS_RANK, { type: BossRanking.LEGIONS, BossTMArr: this.rows });
  }

  private showPlayers(): void {
    openPanel(P.LEGION_LIST_BOSS_RANK, { type: BossRanking.PLAYERS, BossTMArr: this.rows });
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Empties the lists and stops the server's messages about every attack. */
  override onHide(): void {
    super.onHide();
    LegionBossLogic.sendExitInterface();
    timer.clearAll(this);
    this.view.getChild('lst_monster').numItems = 0;
    this.view.getChild('lst_legion').numItems = 0;
    this.selected = 0;
    this.chat.onHide();
    for (const box of BOXES) this.view.getChild(`com_box${box}`).setPage('c_get', BoxState.CLOSED);
  }

  private get info(): LegionBossMainInfo {
    return LegionBossData.BossMainInfo ?? new LegionBossMainInfo();
  }

  private get rows() {
    return LegionBossData.inst.BossTMArr;
  }
}

/** Code of the request whose reply the window needs before it can open; 0 if all data is there. */
function missingData(): number {
  if (!LegionBossData.BossMainInfo) return API.ProtoFactionBoss_FactionBossGetMainInfoReq;
  return LegionBossData.BossRankinfoArr ? 0 : API.ProtoFactionBoss_FactionBossGetFactionBossRankInfoReq;
}

/** How many legions fight a boss now or, if none does, whether one has already beaten it. */
function fightersOf(boss: number, legionsByBoss: Record<string, readonly unknown[]>): Fighters {
  const legionCount = legionsByBoss[boss]?.length ?? 0;
  if (legionCount) return legionCount > 1 ? Fighters.SEVERAL : Fighters.ONE;
  const isPassed = Object.keys(legionsByBoss).some((other) => Number(other) > boss);
  return isPassed ? Fighters.HAVE_PASSED : Fighters.NONE;
}

/** Whether the player may buy attacks now, or could at a higher VIP level. */
function canBuyAttacks(): boolean {
  const allowedPurchases = VipData.getVipAnyTimes(ATTACK_PURCHASES);
  const allowsMoreWithVip = allowedPurchases < VipData.getVipAnyTimes(ATTACK_PURCHASES, true);
  return allowsMoreWithVip || VipData.getBuyCount(BATTLE_TYPE) < allowedPurchases;
}

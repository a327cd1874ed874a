import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { postName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SoundType } from '../../core/SoundType';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { report } from '../../engine/report';
import { Skeleton } from '../../engine/Skeleton';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { ArenaData } from '../../pvp/ArenaData';
import { UNRANKED } from '../../pvp/arenaRules';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { CampaginLogic, type RewardsReply } from '../CampaginLogic';
import { nextBattleOf } from '../nextBattles';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { PlayType } from '../sim/states';
import { BattleViewConfig } from './BattleViewConfig';
import { BattleViewLogic, isCampaignFight } from './BattleViewLogic';
import type { BattleWinPanelData } from './BattleWinPanelData';

type DropRow = UiOf<'Battle/CampaignOver.lst_drop_item'>;
type RankReward = UiOf<'Battle/CampaignOver.Com_value'> | UiOf<'Battle/CampaignOver.Com_value_up'>;
type Drop = ReturnType<typeof BagData.ItemTemplateDataToArray>[number] & { first3Star?: boolean };

const COUNT_DOWN_SETTING = 10007;
const WIN_SOUND_DELAY_SETTING = 100146;
const COUNT_TEXT = 104017;
const RESERVE_TEXT = 705009;
const LEGION_EXP_ITEM = 10025;
const MAX_ANIMATION_WAIT_MS = 4000;
const VICTORY_MS = 1500;
const CLOSE_HINT_DELAY_MS = 500;
const MS_BETWEEN_DROPS = 50;
const DROP_ANIMATION_MS = 250;
const EXP_BAR_MS = 500;
const FRAMES_TO_COUNT_UP = 60;
const LAST_CITY_WITH_HIGHLIGHT = 10;
/** Value of a battle's `next` in game modes whose next battle begins after a countdown. */
const NEXT_BY_ITSELF = 2;
const FIRST_STARS_MARK = 14;
/** `params` of a reply if the player has won but his victory has no effect. */
const NOT_COUNTED = 'invalid';
const EXP_BAR_COLOR = 2;
const NO_STARS = 0;
const MVP_SIZE = 1.4;

/** Page numbers of the UI controller "c_reward": what the victory has brought. */
enum Outcome {
  NOTHING,
  DROPS,
  /** The new arena rank also has a better reward. */
  BETTER_RANK_REWARD,
  BETTER_RANK,
  SAME_RANK,
  LEGION_POST,
  NOT_COUNTED,
  TOWER_WITH_DROPS,
  TOWER_WITHOUT_DROPS,
  DEMON_ARMY,
}

/** Page numbers of the UI controller "c_state": how the player continues. */
enum Footer {
  CLOSE_HINT,
  NEXT_BATTLE,
  /** The footer also has a check box to skip the next battle. */
  NEXT_BATTLE_OR_SKIP,
}

const ARENA_TYPES: number[] = [BattleType.COMBAT_TYPE_JJC, BattleType.COMBAT_TYPE_JJCDEF];
/** Game modes with a result of their own, such as a new rank. In the others, the window only shows the rewards. */
const TYPES_WITH_RESULT = [
  ...ARENA_TYPES,
  BattleType.COMBAT_TYPE_TOWER,
  BattleType.COMBAT_TYPE_JOBCHALLENGE,
  BattleType.COMBAT_TYPE_DEMON_ARMY,
];
const TYPES_WITH_STARS = [BattleType.COMBAT_TYPE_ZX, BattleType.COMBAT_TYPE_FB_YXSL, BattleType.COMBAT_TYPE_FB_JDZY];
/** Hint to close the window, experience, line above the rewards, countdown, and the buttons for the next battle. */
const SHOWN_AFTER_ANIMATION = ['text_continue', 'gp_exp', 'n76', 'text_djs', 'gp_next'] as const;
/** Parts of the design that only the window `CampaignOver` shows. */
const ONLY_IN_CAMPAIGN_OVER = ['text_title', 'lst_hero', 'btn_close'] as const;
/** While one of these panels is open, the countdown to the next battle stops. */
const PANELS_THAT_PAUSE = [
  PanelManageIdx.COMMON_MESSAGEBOX,
  PanelManageIdx.COMMON_SOCKET_RECONNECT,
  PanelManageIdx.PLAYER_HEAD,
  PanelManageIdx.BATTLE_DATA_STATS,
  PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP,
  PanelManageIdx.COMMON_BOX_VIEWINFOPOPUP,
  PanelManageIdx.COMMON_PHANTOM_INFOPOPUP,
  PanelManageIdx.BAG_EQUIP_DETAIL,
];

/** Window after a victory: stars, rewards, results of the game mode, and the button for the next battle. */
export class BattleWinPanel extends QF_Window<'Battle/CampaignOver'> {
  private btData!: BattleData;
  /** Whether the victory animation has ended. */
  private rewardShow = false;
  /** Whether the rewards still appear one after another. Until they have, the window cannot be closed. */
  private rewardShowing = false;
  private assistNow = 0;
  private assistAdd = 0;
  private assistPlay = false;
  /** Seconds before the countdown to the next battle begins, its length, and what is left of it. */
  private timeDisContinueText = 0;
  private timeDoContinue = 0;
  private timeDoContinueNow = 0;
  private m_arrDrop: Drop[] = [];
  private mc_win: Skeleton | null = null;
  private mc_mvp: Skeleton | null = null;

  constructor() {
    super('Battle/CampaignOver');
    const { view } = this;
    view.getChild('btn_data').onClick(this, this.openStatistics);
    view.getChild('btn_next').onClick(this, this.nextBattle);
    view.getChild('btn_back').onClick(this, this.closeInterface);
    view.onClick(this, this.finishOrClose);
    view.getChild('lst_drop').itemRenderer = (index: number, row: DropRow) => this.drawDrop(index, row);
  }

  private get reply(): RewardsReply | undefined {
    return this.btData.resultServer as RewardsReply | undefined;
  }

  override onDisplay(record: BattleWinPanelData): boolean {
    super.onDisplay(record);
    this.btData = record.data;
    this.init();
    return true;
  }

  /** Begins with the victory animation and the result of the game mode. Rewards and buttons follow (`victoryShown`). */
  private init(): void {
    timer.clearAll(this);
    this.forgetLastDefeat();
    this.setMaskAlpha(0.6);
    this.setMaskClick(false);
    this.prepareCountDown();
    this.resetView();
    this.prepareRewards();
    this.showResult();
    // The animation makes room for the result.
    const isAnimationOnLeft = this.hasResult();
    this.playVictory(isAnimationOnLeft);
    this.showMvp();
    this.showAssist();
    claimPrivilegeOfTutorial();
  }

  /** After a defeat in the campaign, hints lead there only when the player has become stronger. A victory ends this. */
  private forgetLastDefeat(): void {
    if (isCampaignFight(this.btData)) CharData.m_nZXBattleLosePower = 0;
  }

  /** Reads the rewards of the battle, which appear after the victory animation. */
  private prepareRewards(): void {
    const { playType } = this.btData;
    // The victory animation has not ended yet.
    this.rewardShow = false;
    this.rewardShowing = this.hasAnimatedRewards();
    this.m_arrDrop = playType === PlayType.FIGHT ? BagData.ItemTemplateDataToArray(this.reply?.dropStr) : [];
    const hasExp = !!this.amountOf(GameDataConfig.RESOURCE_ID_EXP);
    this.view.setPage('c_exp', hasExp);
  }

  /** Whether the rewards will appear one after another. In the other cases, all appear at once. */
  private hasAnimatedRewards(): boolean {
    const { type, playType } = this.btData;
    if (playType !== PlayType.FIGHT) return false;
    if (type === BattleType.COMBAT_TYPE_JOBCHALLENGE || type === BattleType.COMBAT_TYPE_DEMON_ARMY) return false;
    return !!this.reply?.dropStr || ARENA_TYPES.includes(type);
  }

  /** Hides what appears after the victory animation, and the parts that only `CampaignOver` uses. */
  private resetView(): void {
    const { btData: battle, view } = this;
    for (const name of [...SHOWN_AFTER_ANIMATION, ...ONLY_IN_CAMPAIGN_OVER]) view.getChild(name).visible = false;
    view.setPage('c_star', false);
    // The notice that the legion cannot get more experience today.
    view.setPage('Legion_boss', false);
    const expBar = view.getChild('bar_exp');
    expBar.max = 100;
    expBar.setPage('c_change', EXP_BAR_COLOR);
    const isTutorial = battle.playType === PlayType.TUTORIAL || SysGameConfig.GUIDE_ONGOING;
    view.getChild('btn_data').visible = !isTutorial;
  }

  // Result of the game mode

  /** Whether the window shows a result of the game mode, or rewards. */
  private hasResult(): boolean {
    const { type, playType } = this.btData;
    // Watched battles and those of the tutorial belong to no game mode.
    if (playType !== PlayType.FIGHT) return false;
    return TYPES_WITH_RESULT.includes(type) || !!this.reply?.dropStr;
  }

  /** Fills in the result of the game mode, such as the player's new rank in the arena. */
  private showResult(): void {
    const { btData: battle, view, reply } = this;
    const isFight = battle.playType === PlayType.FIGHT;
    const isArenaFight = isFight && ARENA_TYPES.includes(battle.type);
    view.setPage('c_type', isArenaFight);
    view.setPage('c_reward', Outcome.NOTHING);
    view.setPage('c_state', Footer.CLOSE_HINT);
    if (!isFight) return;
    const params = reply?.params ?? '';
    const hasDrops = !!reply?.dropStr;
    switch (battle.type) {
      case BattleType.COMBAT_TYPE_JJC:
      case BattleType.COMBAT_TYPE_JJCDEF:
        if (params) this.arenaResult(params);
        break;
      case BattleType.COMBAT_TYPE_TOWER:
        this.towerResult(params, hasDrops);
        break;
      case BattleType.COMBAT_TYPE_JOBCHALLENGE:
        if (params) this.jobResult(params);
        break;
      case BattleType.COMBAT_TYPE_DEMON_ARMY:
        this.demonArmyResult(params);
        break;
      default: {
        const isNotCounted = battle.type === BattleType.COMBAT_TYPE_LEGION_BOSS && params === NOT_COUNTED;
        if (isNotCounted) view.setPage('c_reward', Outcome.NOT_COUNTED);
        else if (hasDrops) view.setPage('c_reward', Outcome.DROPS);
      }
    }
  }

  /** Shows the floors of the tower before and after the battle. `params` is "…:before:after". */
  private towerResult(params: string, hasDrops: boolean): void {
    const { view } = this;
    view.setPage('c_reward', hasDrops ? Outcome.TOWER_WITH_DROPS : Outcome.TOWER_WITHOUT_DROPS);
    if (!params) return;
    const [, before, after] = params.split(':');
    const hasFloor = !!Number(before);
    view.getChild('text_floorBefore').text = hasFloor ? before : TemplateReader.getLanguageById(RESERVE_TEXT);
    view.getChild('text_floorAfter').text = after ?? '';
  }

  /** Shows the damage of this battle and the player's highest one. `params` is "damage,highest". */
  private demonArmyResult(params: string): void {
    const { view } = this;
    view.setPage('c_reward', Outcome.DEMON_ARMY);
    const [damage, highestDamage] = params.split(',').map(Number);
    view.getChild('text_damage2').text = ComFunConfig.frameValue2(damage || 0);
    view.getChild('text_damage1').text = ComFunConfig.frameValue2(highestDamage || 0);
    const isNewRecord = damage === highestDamage;
    view.setPage('c_num', isNewRecord);
  }

  /** Shows the arena ranks before and after the battle, with their rewards. `params` is "…:…:before:after". */
  private arenaResult(params: string): void {
    const { view } = this;
    const [, , rankBefore, rankAfter] = params.split(':').map((rank) => Number(rank) || UNRANKED);
    // Both functions write the rank as a number, or as a sign if the player has none.
    view.getChild('text_rankold').text = ArenaData.getIsBelongOhter(rankBefore);
    view.getChild('text_rankup').text = ArenaData.transRank(rankAfter);
    const rewardBefore = rewardOfRank(rankBefore);
    const rewardAfter = rewardOfRank(rankAfter);
    showRankReward(view.getChild('Com_value'), rewardBefore);
    showRankReward(view.getChild('Com_value_up'), rewardAfter);
    const hasRisen = rankAfter < rankBefore;
    const hasBetterReward = hasRisen && rewardAfter.amount !== rewardBefore.amount;
    if (hasBetterReward) view.setPage('c_reward', Outcome.BETTER_RANK_REWARD);
    else view.setPage('c_reward', hasRisen ? Outcome.BETTER_RANK : Outcome.SAME_RANK);
  }

  /** Shows the post that the player has won from another member of his legion. `params` is "old post:new post". */
  private jobResult(params: string): void {
    const { view } = this;
    if (params === NOT_COUNTED) {
      view.setPage('c_reward', Outcome.NOT_COUNTED);
      return;
    }
    const [oldPost, newPost] = params.split(':');
    view.getChild('text_gz1').text = postName(oldPost);
    view.getChild('text_gz2').text = postName(newPost);
    // The legion still has to show the result of this contest.
    ManageBasis.classes.LegionData.inst.m_nLegionMyMarkFlag = true;
    view.setPage('c_reward', Outcome.LEGION_POST);
  }

  // Victory animation

  /** Plays the victory animation as soon as its file is loaded. Then `victoryShown` follows. */
  private playVictory(onLeft: boolean): void {
    const place = this.view.getChild(onLeft ? 'lod_ani_left' : 'lod_ani_mid');
    const play = () => this.playVictoryAt(place.x, place.y);
    // The animation waits a frame, because a file that is already loaded calls back before the window is shown.
    this.whenVictoryLoaded(() => timer.frameOnce(1, this, play));
  }

  /** Calls `play` when the victory animation is loaded. If this takes too long, shows the rewards without it. */
  private whenVictoryLoaded(play: () => void): void {
    if (this.mc_win?.ready) {
      play();
      return;
    }
    // When the animation plays, `playVictoryAt` sets this timer anew.
    timer.once(MAX_ANIMATION_WAIT_MS, this, this.victoryShown);
    if (!this.mc_win) {
      this.mc_win = new Skeleton();
      this.mc_win.visible = false;
      this.view.node.addChild(this.mc_win);
    }
    this.mc_win.load(BattleConfig.WIN_SK_RES, Callback.of(this, play));
  }

  /** Plays the victory animation with its sound, unless the window has been closed while the file was loading. */
  private playVictoryAt(x: number, y: number): void {
    const victory = this.mc_win;
    const isWindowOpen = !!this.parent;
    if (!victory || victory.destroyed || !isWindowOpen) return;
    victory.visible = true;
    victory.position.set(x, y);
    if (!victory.template) {
      report('the victory animation has no template');
      return;
    }
    const soundDelayMs = Number(config(WIN_SOUND_DELAY_SETTING, '0'));
    timer.once(soundDelayMs, this, this.winSound);
    victory.play('win', false);
    timer.once(VICTORY_MS, this, this.victoryShown);
  }

  private winSound(): void {
    QF_SoundManager.playSound(SoundType.OTHER, 'win');
  }

  private victoryShown(): void {
    timer.clear(this, this.victoryShown);
    this.rewardShow = true;
    this.showReward();
    this.showStar();
    timer.once(CLOSE_HINT_DELAY_MS, this, this.showClose);
  }

  /** Computes the statistics of all heroes. Returns the id of the most valuable one on the player's side, 0 for none. */
  private bestOwnHero(): number {
    const { btData: battle } = this;
    const heroesOf = (isAtt: boolean) => [...battle.getUnitsByType(isAtt, BattleConfig.UNIT_TYPE_HERO)];
    const isPlayerAttacker = !BattleViewConfig.REVERSE;
    const [ownHeroes, enemyHeroes] = [heroesOf(isPlayerAttacker), heroesOf(!isPlayerAttacker)];
    // The last two results are the best heroes of both lists.
    const [, , bestOwnHero] = BattleViewLogic.battleDataStatistics(ownHeroes, enemyHeroes);
    return bestOwnHero;
  }

  /** Shows the most valuable hero of the player's side. */
  private showMvp(): void {
    const { view } = this;
    const bestOwnHero = this.bestOwnHero();
    this.mc_mvp?.destroy();
    this.mc_mvp = null;
    const halo = view.getChild('lod_halo');
    halo.visible = !!bestOwnHero;
    if (!bestOwnHero) return;
    const quality = TemplateReader.getTemplateById(TemplateReader.HERO, bestOwnHero)?.potential ?? 0;
    halo.url = ResConfig.getHeroHaloUrl(quality);
    const place = view.getChild('lod_herospine');
    this.mc_mvp = new Skeleton();
    this.mc_mvp.position.set(place.x, place.y);
    this.mc_mvp.scale.set(MVP_SIZE);
    // In front of the halo, behind everything else.
    view.node.addChildAt(this.mc_mvp, view.node.getChildIndex(halo.node) + 1);
    this.mc_mvp.load(ResConfig.getHeroSpineAni(bestOwnHero));
  }

  private showStar(): void {
    const { btData: battle, view } = this;
    const hasStars = battle.playType === PlayType.FIGHT && TYPES_WITH_STARS.includes(battle.type);
    view.setPage('c_star', hasStars);
    if (!hasStars || battle.star < 1) return;
    const stars = view.getChild('com_star');
    stars.setPage('c_star', battle.star);
    stars.getTransition(`ani_star${battle.star}` as 'ani_star1').play();
  }

  // New record of damage by connect skills (reactions to a buff on an enemy)

  /** If connect skills have done more damage than in all earlier battles, counts up to the new record. */
  private showAssist(): void {
    const { btData: battle, view } = this;
    const { fallskillhurt: damage } = battle;
    const isOwnFight = battle.playType === PlayType.FIGHT && battle.atkBaseNow.playerUid === String(CharData.playerUid);
    const isNewRecord = isOwnFight && damage > CampaginLogic.maxAssist;
    view.setPage('c_involved', isNewRecord);
    this.assistPlay = isNewRecord;
    if (!isNewRecord) return;
    CampaginLogic.maxAssist = damage;
    this.assistNow = 0;
    this.assistAdd = Math.ceil(damage / FRAMES_TO_COUNT_UP);
    view.getChild('text_desc').text = '0';
    view.getChild('img_new').visible = false;
    timer.frameLoop(1, this, this.countAssist);
  }

  private countAssist(): void {
    this.assistNow += this.assistAdd;
    if (this.assistNow >= this.btData.fallskillhurt) this.assistCounted();
    else this.view.getChild('text_desc').text = ComFunConfig.frameValue2(this.assistNow);
  }

  private assistCounted(): void {
    if (!this.assistPlay) return;
    this.assistPlay = false;
    timer.clear(this, this.countAssist);
    this.view.getChild('text_desc').text = ComFunConfig.frameValue2(this.btData.fallskillhurt);
    this.view.getChild('img_new').visible = true;
    this.view.getTransition('ani_new').play();
  }

  // Rewards

  /** Shows the rewards, one after another in some game modes (`rewardShowing`), and the player's experience. */
  private showReward(): void {
    const { view, reply, rewardShowing: appearOneByOne } = this;
    const dropCount = this.m_arrDrop.length;
    if (!dropCount || !reply) {
      this.rewardShowing = false;
      return;
    }
    this.markFirstStars(reply);
    const lineAboveRewards = view.getChild('n76');
    lineAboveRewards.visible = true;
    const showsLimitNotice = this.hasReachedLegionLimit();
    if (showsLimitNotice) view.setPage('Legion_boss', true);
    view.getChild('lst_drop').numItems = dropCount;
    if (appearOneByOne) timer.once(dropCount * MS_BETWEEN_DROPS + DROP_ANIMATION_MS, this, this.dropsShown);
    if (this.amountOf(GameDataConfig.RESOURCE_ID_EXP)) this.showExp(reply);
  }

  /** Whether the player's legion cannot get more experience from his battles today. */
  private hasReachedLegionLimit(): boolean {
    // `m_nDaySurplusExp` already has the value after this battle: the server sends it before the reward.
    const expLeftToday = ManageBasis.classes.LegionData.inst.m_nDaySurplusExp;
    return this.amountOf(LEGION_EXP_ITEM, ComSlot.ITEM) > 0 && expLeftToday <= 0;
  }

  private amountOf(id: number, type?: number): number {
    return this.m_arrDrop
      .filter((drop) => Number(drop.itemID) === id && (type === undefined || Number(drop.itemType) === type))
      .reduce((sum, drop) => sum + drop.itemNum, 0);
  }

  /** Marks the rewards for the first victory with three stars, and moves them to the front. */
  private markFirstStars(reply: RewardsReply): void {
    if (reply.type !== BattleType.COMBAT_TYPE_FB_YXSL || reply.star !== 3) return;
    const row = TemplateReader.getTemplateById(TemplateReader.FB_HEROCINST, reply.instId);
    for (const { itemID, itemNum } of BagData.ItemTemplateDataToArray(row?.firstStarReward)) {
      // The same reward can occur twice, so each one is marked only once.
      const unmarkedDrops = this.m_arrDrop.filter((drop) => !drop.first3Star);
      const drop = unmarkedDrops.find((candidate) => candidate.itemID === itemID && candidate.itemNum === itemNum);
      if (drop) drop.first3Star = true;
    }
    this.m_arrDrop = [
      ...this.m_arrDrop.filter((drop) => drop.first3Star),
      ...this.m_arrDrop.filter((drop) => !drop.first3Star),
    ];
  }

  /** Draws a reward. While the rewards appear one after another, it is hidden until its turn. */
  private drawDrop(index: number, row: DropRow): void {
    const drop = this.m_arrDrop[index];
    if (!drop) return;
    const template = TemplateReader.getTemplateById(TemplateReader.getTemplateByRewardType(drop.itemType), drop.itemID);
    const icon = row.getChild('com_icon');
    const slot = ComSlot.setComSlot(icon, `${drop.itemType}:${drop.itemID}:${drop.itemNum}`, true);
    const isExp = Number(drop.itemID) === GameDataConfig.RESOURCE_ID_EXP;
    slot.showAddExp(isExp, isExp ? drop.itemNum : 0);
    if (drop.first3Star) slot.setAngleMark(FIRST_STARS_MARK);
    const name = row.getChild('text_name');
    name.text = String(template?.name ?? '');
    name.color = ComFunConfig.getColorOfQuality(Number(template?.quality) || 1);
    Tween.clearAll(icon);
    icon.setScale(1, 1);
    row.visible = !this.rewardShowing;
    if (!this.rewardShowing) return;
    // `false` keeps the timers of the other rewards.
    timer.once(MS_BETWEEN_DROPS * index, this, this.popDrop, [row], false);
  }

  /** The turn of a reward has come: its icon appears, grows a little too large and gets its normal size. */
  private popDrop(row: DropRow): void {
    const icon = row.getChild('com_icon');
    row.visible = true;
    icon.setScale(0.8, 0.8);
    const setNormalSize = Callback.of(icon, icon.setScale, [1, 1]);
    Tween.to(icon, { scaleX: 1.05, scaleY: 1.05 }, DROP_ANIMATION_MS, undefined, setNormalSize);
  }

  private dropsShown(): void {
    this.rewardShowing = false;
  }

  private showAllDrops(): void {
    if (!this.rewardShowing || !this.rewardShow) return;
    timer.clear(this, this.popDrop);
    timer.clear(this, this.dropsShown);
    this.rewardShowing = false;
    this.view.getChild('lst_drop').numItems = this.m_arrDrop.length;
  }

  /**
   * Shows how the battle has changed the player's level and experience. `CharData` still has the values before the
   * battle, and the reply those after it.
   */
  private showExp(reply: RewardsReply): void {
    const { lv: oldLevel, exp: oldExp } = CharData;
    const { view, rewardShowing: isAnimated } = this;
    const bar = view.getChild('bar_exp');
    view.getChild('gp_exp').visible = true;
    view.getChild('text_lv').text = `lv.${oldLevel}`;
    const isHighestLevel = !expForLevel(oldLevel + 1);
    if (isHighestLevel) {
      bar.value = 100;
      return;
    }
    const newLevel = Math.max(oldLevel, reply.level);
    const newPercent = expPercent(reply.exp, newLevel);
    const hasNewLevel = newLevel > oldLevel;
    if (!isAnimated) {
      if (hasNewLevel) this.showNewLevel(newLevel);
      bar.value = newPercent;
      return;
    }
    bar.value = expPercent(oldExp, oldLevel);
    Tween.clearAll(bar);
    if (hasNewLevel) this.growToNewLevel(newLevel, newPercent);
    else Tween.to(bar, { value: newPercent }, EXP_BAR_MS);
  }

  /** The experience bar fills up, and then begins again with the new level. */
  private growToNewLevel(newLevel: number, percent: number): void {
    const bar = this.view.getChild('bar_exp');
    const beginAgain = () => {
      this.showNewLevel(newLevel);
      Tween.to(bar, { value: percent }, EXP_BAR_MS);
    };
    Tween.to(bar, { value: 100 }, EXP_BAR_MS, undefined, Callback.of(this, beginAgain));
  }

  private showNewLevel(level: number): void {
    this.view.getChild('text_lv').text = `lv.${level}`;
    this.view.getChild('bar_exp').value = 0;
  }

  /** The first tap finishes all running animations; the next one closes the window. */
  private finishOrClose(): void {
    const isAnimated = this.rewardShowing || this.assistPlay;
    if (this.view.getChild('text_continue').visible && !isAnimated) {
      this.closeInterface();
      return;
    }
    this.showAllDrops();
    this.assistCounted();
  }

  // Next battle

  /** Lets the player close the window or, if the game mode has a next battle for him, choose between both. */
  private showClose(): void {
    const { btData: battle, view } = this;
    // `judgeNextBattle` sets `nextJudge`.
    if (battle.playType === PlayType.FIGHT) this.judgeNextBattle();
    const { nextJudge: hasNextBattle } = battle;
    if (hasNextBattle) {
      this.showNextBattle();
      return;
    }
    view.setPage('c_state', Footer.CLOSE_HINT);
    view.getChild('text_continue').visible = true;
    this.setMaskClick(true);
  }

  /** Shows the button for the next battle, with the food that it costs. */
  private showNextBattle(): void {
    const { btData: battle, view } = this;
    view.getChild('text_continue').visible = false;
    const canSkipNext = battle.type === BattleType.COMBAT_TYPE_FB_WJSL;
    view.setPage('c_state', canSkipNext ? Footer.NEXT_BATTLE_OR_SKIP : Footer.NEXT_BATTLE);
    view.getChild('gp_next').visible = true;
    const skipCheckBox = view.getChild('n101');
    skipCheckBox.selected = true;
    this.showFoodOfNext();
    const city = ManageBasis.classes.WorldMapData.getCityIdByInstanceID(battle.instId);
    // New players are led from one campaign battle to the next.
    const isHighlighted = battle.type === BattleType.COMBAT_TYPE_ZX && city <= LAST_CITY_WITH_HIGHLIGHT;
    view.getChild('btn_next').setPage('c_ani', isHighlighted);
    this.startCountDown();
  }

  private showFoodOfNext(): void {
    const { foodOfNext: food } = this;
    const price = this.view.getChild('com_food');
    price.visible = food > 0;
    price.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_FOOD);
    price.title = ComFunConfig.frameValue(food);
  }

  private get foodOfNext(): number {
    const { type, atkBaseNow } = this.btData;
    return HeroData.getCombatNeedFood(atkBaseNow.heroNum, type, this.reply?.level);
  }

  /**
   * Sets `nextJudge`: whether the player is offered the next battle. He needs enough food for it, and must not have
   * reached a new level with this one.
   */
  judgeNextBattle(): void {
    const { btData: battle, reply } = this;
    const { lv, armyFood } = CharData;
    battle.nextJudge = false;
    if (!battle.next || !reply || SysGameConfig.GUIDE_ONGOING) return;
    const hasNewLevel = lv !== reply.level;
    if (hasNewLevel) return;
    if (lv < FunctionManage.inst.getOpenLV(FunctionManageIdx.BATTLE_NEXT)) return;
    if (!nextBattleOf(battle.type)?.possible(battle)) return;
    battle.nextJudge = armyFood >= this.foodOfNext;
  }

  /** Prepares the countdown to the next battle. It stops and starts again with the windows that the player opens. */
  private prepareCountDown(): void {
    this.btData.nextJudge = false;
    // "2,5": after two seconds, a countdown of five seconds begins.
    [this.timeDisContinueText, this.timeDoContinue] = config(COUNT_DOWN_SETTING, '2,5').split(',').map(Number);
    GameEventManager.on(GameEventType.PANEL_SHOW_SUCCESS, this, this.panelShown);
    GameEventManager.on(GameEventType.PANEL_HIDE_SUCCESS, this, this.panelHidden);
    stage.on('visibility', this, this.startCountDown);
  }

  /**
   * In some game modes the next battle begins by itself, unless the player is doing something else. The countdown to it
   * appears after some seconds.
   */
  private startCountDown(): void {
    this.stopCountDown();
    const { nextJudge: hasNextBattle, next: modeOfNext } = this.btData;
    const beginsByItself = hasNextBattle && modeOfNext === NEXT_BY_ITSELF;
    const isPlayerBusy = !stage.shown || PANELS_THAT_PAUSE.some((id) => ManageBasis.PanelManage.IsPanelShow(id));
    if (!beginsByItself || isPlayerBusy) return;
    const { timeDisContinueText: secondsUntilCountDown } = this;
    timer.once(secondsUntilCountDown * 1000, this, this.beginCountDown);
  }

  private beginCountDown(): void {
    this.timeDoContinueNow = this.timeDoContinue;
    this.countDown();
    timer.loop(1000, this, this.countDown);
  }

  /** Shows the seconds until the next battle begins, and starts it when they have passed. */
  private countDown(): void {
    if (this.timeDoContinueNow <= 0) {
      this.nextBattle();
      return;
    }
    const text = this.view.getChild('text_djs');
    text.visible = true;
    text.text = TemplateReader.getLanguageById2(COUNT_TEXT, this.timeDoContinueNow);
    this.timeDoContinueNow--;
  }

  private stopCountDown(): void {
    timer.clear(this, this.beginCountDown);
    timer.clear(this, this.countDown);
    this.view.getChild('text_djs').visible = false;
  }

  private panelShown(panel: { panelID: number }): void {
    if (PANELS_THAT_PAUSE.includes(panel.panelID)) this.stopCountDown();
  }

  private panelHidden(panel: { panelID: number }): void {
    if (PANELS_THAT_PAUSE.includes(panel.panelID)) this.startCountDown();
  }

  private nextBattle(): void {
    this.stopCountDown();
    const skipsBattle = this.view.getChild('n101').selected;
    nextBattleOf(this.btData.type)?.start(this.btData, skipsBattle);
  }

  private openStatistics(event: PointerInfo): void {
    event.stop();
    this.stopCountDown();
    openPanel(PanelManageIdx.BATTLE_DATA_STATS, { data: this.btData });
  }

  /** Leaves the battle. While the rewards still appear, the first call only shows all of them. */
  override closeInterface(): void {
    if (this.IsCloseIn) return;
    this.stopCountDown();
    if (this.rewardShowing) {
      this.showAllDrops();
      return;
    }
    this.view.getChild('lst_drop').numItems = 0;
    super.closeInterface();
    BattleViewLogic.closeBattle(this.btData);
  }

  /** Removes what belongs to this battle, because the window is used again. */
  override onHide(): void {
    super.onHide();
    const { view } = this;
    view.setPage('c_state', Footer.CLOSE_HINT);
    view.setPage('Legion_boss', false);
    const lineAboveRewards = view.getChild('n76');
    lineAboveRewards.visible = view.getChild('gp_exp').visible = false;
    this.m_arrDrop = [];
    view.getChild('lst_drop').numItems = 0;
    this.mc_win?.stop();
    if (this.mc_win) this.mc_win.visible = false;
    this.mc_mvp?.destroy();
    this.mc_mvp = null;
    view.getChild('com_star').setPage('c_star', NO_STARS);
    GameEventManager.event(GameEventType.COMMON_BATTLE_WIN_PANEL_CLOSE);
  }
}

/** Experience that a player needs to reach a level; 0 if there is no such level. */
const expForLevel = (level: number): number =>
  Number(TemplateReader.getTemplateById(TemplateReader.USERLV, level)?.exp) || 0;

/** Experience of a player on a level, in percent of what he needs for the next one. */
function expPercent(exp: number, level: number): number {
  const needed = expForLevel(level + 1);
  return needed ? Math.floor((exp / needed) * 100) : 100;
}

/** Daily reward for a rank in the arena. */
function rewardOfRank(rank: number): { item: string; amount: string | undefined } {
  const [, item, amount] = ArenaData.getReardByRank(rank);
  return { item, amount };
}

function showRankReward(place: RankReward, { item, amount }: ReturnType<typeof rewardOfRank>): void {
  place.getChild('title').text = amount ?? '';
  place.getChild('icon').url = ResConfig.getUItemIconUrl(item);
}

/** During the tutorial, a player gets a privilege for free after a certain battle. */
function claimPrivilegeOfTutorial(): void {
  if (!SysGameConfig.GUIDE_ONGOING) return;
  const step = TemplateReader.getTemplateById(TemplateReader.GUIDE, SysGameConfig.GUIDE_CURSTEPID);
  if (step?.action === 'getFreeGloryPrivilege') ManageBasis.classes.ActivityPrivilegeLogic.sendFreeGloryPrivilege();
}

const config = (id: number, otherwise: string): string =>
  TemplateReader.getTemplateById(TemplateReader.GAMECONFIG, id)?.data ?? otherwise;

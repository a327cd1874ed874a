import { bestOwnHero } from './battleStatistics';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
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
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { type RewardsReply } from '../CampaginLogic';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleData } from '../sim/BattleData';
import { PlayType } from '../sim/states';
import { BattleViewLogic } from './BattleViewLogic';
import type { BattleWinPanelData } from './BattleWinPanelData';
import { Footer, NextBattleOffer } from './NextBattleOffer';
import { showExp } from './victoryExp';
import { ARENA_TYPES, hasResult, showResult } from './victoryResult';
import { isCampaignFight } from './leaveBattle';
import { DamageRecord } from './DamageRecord';
import { type Drop, markFirstStars } from './victoryDrops';
import { numberedName } from '../../core/numberedName';

type DropRow = UiOf<'Battle/CampaignOver.lst_drop_item'>;
const WIN_SOUND_DELAY_SETTING = 100146;
const LEGION_EXP_ITEM = 10025;
const MAX_ANIMATION_WAIT_MS = 4000;
const VICTORY_MS = 1500;
const CLOSE_HINT_DELAY_MS = 500;
const MS_BETWEEN_DROPS = 50;
const DROP_ANIMATION_MS = 250;
const FIRST_STARS_MARK = 14;
const EXP_BAR_COLOR = 2;
const NO_STARS = 0;
const MVP_SIZE = 1.66;
const EMBLEM_SIZE = 1.3;

const TYPES_WITH_STARS = [BattleType.COMBAT_TYPE_ZX, BattleType.COMBAT_TYPE_FB_YXSL, BattleType.COMBAT_TYPE_FB_JDZY];
/** Hint to close the window, experience, line above the rewards, countdown, and the buttons for the next battle. */
const SHOWN_AFTER_ANIMATION = ['text_continue', 'gp_exp', 'n76', 'text_djs', 'gp_next'] as const;
/** Parts of the design that only the window `CampaignOver` shows. */
const ONLY_IN_CAMPAIGN_OVER = ['text_title', 'lst_hero', 'btn_close'] as const;

/**
 * Window after a victory. It opens with the victory animation and the result of the game mode, such as a new rank
 * (`victoryResult.ts`). When the animation has ended (`victoryShown`), the rewards and the stars appear, and shortly
 * after them the button for the next battle (`NextBattleOffer`) or the hint to close the window.
 */
export class BattleWinPanel extends QF_Window<'Battle/CampaignOver'> {
  private btData!: BattleData;
  /** Whether the victory animation has ended. */
  private rewardShow = false;
  /** Whether the rewards still appear one after another. Until they have, the window cannot be closed. */
  private rewardShowing = false;
  private readonly damageRecord = new DamageRecord(this.view);
  private readonly nextOffer = new NextBattleOffer(this.view);
  private m_arrDrop: Drop[] = [];
  private mc_win: Skeleton | null = null;
  private mc_mvp: Skeleton | null = null;

  constructor() {
    super('Battle/CampaignOver');
    const { view } = this;
    view.getChild('btn_data').onClick(this, this.openStatistics);
    view.getChild('btn_back').onClick(this, this.closeInterface);
    view.onClick(this, this.finishOrClose);
    view.getChild('lst_drop').itemRenderer = (index: number, row: DropRow) => this.drawDrop(index, row);
  }

  private get reply(): RewardsReply | undefined {
    return this.btData.resultServer as RewardsReply | undefined;
  }

  /** Begins with the victory animation and the result of the game mode. Rewards and buttons follow (`victoryShown`). */
  override onDisplay(record: BattleWinPanelData): boolean {
    super.onDisplay(record);
    const { view } = this;
    const battle = record.data;
    this.btData = battle;
    timer.clearAll(this);
    this.damageRecord.stop();
    // After a defeat in the campaign, hints lead there only when the player has become stronger. A victory ends this.
    if (isCampaignFight(battle)) CharData.m_nZXBattleLosePower = 0;
    this.setMaskAlpha(0.6);
    // The player can close the window only when he has seen the rewards.
    this.setMaskClick(false);
    // The button for the next battle.
    this.nextOffer.prepare(battle);

    // Everything that follows the victory animation is hidden at first.
    for (const name of [...SHOWN_AFTER_ANIMATION, ...ONLY_IN_CAMPAIGN_OVER]) view.getChild(name).visible = false;
    view.setPage('c_star', false);
    view.setPage('c_state', Footer.CLOSE_HINT);
    // The notice that the legion cannot get more experience today.
    view.setPage('Legion_boss', false);
    const expBar = view.getChild('bar_exp');
    expBar.max = 100;
    expBar.setPage('c_change', EXP_BAR_COLOR);
    const isTutorial = battle.playType === PlayType.TUTORIAL || SysGameConfig.GUIDE_ONGOING;
    view.getChild('btn_data').visible = !isTutorial;

    // The rewards appear after the victory animation.
    this.rewardShow = false;
    this.rewardShowing = this.hasAnimatedRewards();
    const isFight = battle.playType === PlayType.FIGHT;
    this.m_arrDrop = isFight ? BagData.ItemTemplateDataToArray(this.reply?.dropStr) : [];
    const hasExp = !!this.amountOf(GameDataConfig.RESOURCE_ID_EXP);
    view.setPage('c_exp', hasExp);

    showResult(view, battle);
    // The animation makes room for the result.
    const isAnimationOnLeft = hasResult(battle);
    this.playVictory(isAnimationOnLeft);
    // The most valuable hero, and a new record of damage by connect skills.
    this.showMvp();
    this.damageRecord.showAssist(battle);
    // Tutorial: the player gets a privilege for free after one of its battles.
    claimPrivilegeOfTutorial();
    return true;
  }

  /** Whether the rewards will appear one after another. In the other cases, all appear at once. */
  private hasAnimatedRewards(): boolean {
    const { type, playType } = this.btData;
    if (playType !== PlayType.FIGHT) return false;
    if (type === BattleType.COMBAT_TYPE_JOBCHALLENGE || type === BattleType.COMBAT_TYPE_DEMON_ARMY) return false;
    return !!this.reply?.dropStr || ARENA_TYPES.includes(type);
  }

  // Victory animation

  /**
   * Plays the victory animation as soon as its file is loaded. Then `victoryShown` follows. If the file takes too long,
   * the rewards appear without the animation.
   */
  private playVictory(onLeft: boolean): void {
    const place = this.view.getChild(onLeft ? 'lod_ani_left' : 'lod_ani_mid');
    const play = () => this.playVictoryAt(place.x, place.y);
    // The animation waits a frame, because a file that is already loaded calls back before the window is shown.
    const playNextFrame = () => timer.frameOnce(1, this, play);
    if (this.mc_win?.ready) {
      playNextFrame();
      return;
    }
    // When the animation plays, `playVictoryAt` sets this timer anew.
    timer.once(MAX_ANIMATION_WAIT_MS, this, this.victoryShown);
    if (!this.mc_win) {
      this.mc_win = new Skeleton();
      this.mc_win.visible = false;
      this.mc_win.scale.set(EMBLEM_SIZE);
      this.view.node.addChild(this.mc_win);
    }
    this.mc_win.load(BattleConfig.WIN_SK_RES, Callback.of(this, playNextFrame));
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

  /** Shows the most valuable hero of the player's side. */
  private showMvp(): void {
    const { view } = this;
    const hero = bestOwnHero(this.btData);
    this.mc_mvp?.destroy();
    this.mc_mvp = null;
    const halo = view.getChild('lod_halo');
    halo.visible = !!hero;
    if (!hero) return;
    const quality = TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.potential ?? 0;
    halo.url = ResConfig.getHeroHaloUrl(quality);
    const place = view.getChild('lod_herospine');
    this.mc_mvp = new Skeleton();
    this.mc_mvp.position.set(place.x, place.y);
    this.mc_mvp.scale.set(MVP_SIZE);
    // In front of the halo, behind everything else.
    view.node.addChildAt(this.mc_mvp, view.node.getChildIndex(halo.node) + 1);
    this.mc_mvp.load(ResConfig.getHeroSpineAni(hero));
  }

  private showStar(): void {
    const { btData: battle, view } = this;
    const hasStars = battle.playType === PlayType.FIGHT && TYPES_WITH_STARS.includes(battle.type);
    view.setPage('c_star', hasStars);
    if (!hasStars || battle.star < 1) return;
    const stars = view.getChild('com_star');
    stars.setPage('c_star', battle.star);
    stars.getTransition(numberedName('ani_star', battle.star)).play();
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
    this.m_arrDrop = markFirstStars(this.m_arrDrop, reply);
    const lineAboveRewards = view.getChild('n76');
    lineAboveRewards.visible = true;
    // Whether the player's legion cannot get more experience from his battles today. `m_nDaySurplusExp` already has the
    // value after this battle: the server sends it before the reward.
    const { m_nDaySurplusExp: expLeftToday } = ManageBasis.classes.LegionData.inst;
    const hasReachedLegionLimit = this.amountOf(LEGION_EXP_ITEM, ComSlot.ITEM) > 0 && expLeftToday <= 0;
    if (hasReachedLegionLimit) view.setPage('Legion_boss', true);
    view.getChild('lst_drop').numItems = dropCount;
    if (appearOneByOne) timer.once(dropCount * MS_BETWEEN_DROPS + DROP_ANIMATION_MS, this, this.dropsShown);
    if (this.amountOf(GameDataConfig.RESOURCE_ID_EXP)) showExp(view, reply, appearOneByOne);
  }

  private amountOf(id: number, type?: number): number {
    return this.m_arrDrop
      .filter((drop) => Number(drop.itemID) === id && (type === undefined || Number(drop.itemType) === type))
      .reduce((sum, drop) => sum + drop.itemNum, 0);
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

  /** The first tap finishes all running animations; the next one closes the window. */
  private finishOrClose(): void {
    const isAnimated = this.rewardShowing || this.damageRecord.assistPlay;
    if (this.view.getChild('text_continue').visible && !isAnimated) {
      this.closeInterface();
      return;
    }
    this.showAllDrops();
    this.damageRecord.assistCounted();
  }

  /** Lets the player close the window or, if the game mode has a next battle for him, choose between both. */
  private showClose(): void {
    const { btData: battle, view } = this;
    // `judgeNextBattle` sets `nextJudge`.
    if (battle.playType === PlayType.FIGHT) this.nextOffer.judgeNextBattle();
    const { nextJudge: hasNextBattle } = battle;
    if (hasNextBattle) {
      this.nextOffer.show();
      return;
    }
    view.setPage('c_state', Footer.CLOSE_HINT);
    view.getChild('text_continue').visible = true;
    this.setMaskClick(true);
  }

  private openStatistics(event: PointerInfo): void {
    event.stop();
    this.nextOffer.stopCountDown();
    openPanel(PanelManageIdx.BATTLE_DATA_STATS, { data: this.btData });
  }

  /** Leaves the battle. While the rewards still appear, the first call only shows all of them. */
  override closeInterface(): void {
    if (this.IsCloseIn) return;
    this.nextOffer.stopCountDown();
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
    this.damageRecord.stop();
    this.nextOffer.end();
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

/** During the tutorial, a player gets a privilege for free after a certain battle. */
function claimPrivilegeOfTutorial(): void {
  if (!SysGameConfig.GUIDE_ONGOING) return;
  const step = TemplateReader.getTemplateById(TemplateReader.GUIDE, SysGameConfig.GUIDE_CURSTEPID);
  if (step?.action === 'getFreeGloryPrivilege') ManageBasis.classes.ActivityPrivilegeLogic.sendFreeGloryPrivilege();
}

const config = (id: number, otherwise: string): string =>
  TemplateReader.getTemplateById(TemplateReader.GAMECONFIG, id)?.data ?? otherwise;

import { BattleConfig } from '../battle/sim/BattleConfig';
import { GameEventManager } from '../core/GameEventManager';
import { guideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { Callback } from '../engine/Callback';
import { Ease } from '../engine/Ease';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { Proto } from '../proto/Proto';
import { GameAniBase } from '../ui/framework/GameAniBase';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { canFly, flyRewards } from '../ui/widgets/flyRewards';
import { RunningGround } from '../ui/widgets/RunningGround';
import { type ChapterWithAward, chaptersWithAward } from './chapterAwards';
import { drawChapter } from './chapterItem';
import { ChapterState, CHAPTERS_PER_GROUP, standIndex, nextAwardIndex } from './chapterTrack';
import { GuideMissionLogic, ClaimedIn } from './GuideMissionLogic';

const { API } = Proto;
const EARLIER_FIRST_TEXT = 110181;
const RUNNING_HERO = '3019';
const AWARD_WIDTH = 210;
/** Distance from the left end of the list to the place of the hero at the first award, in pixels. */
const FIRST_AWARD_X = 134;
const LEFT_OF_SCREEN = -100;
/** Milliseconds in which the hero walks to the next award. */
const WALK_MS = 200;
/** Milliseconds in which the hero enters the screen after a change of the group. */
const ENTER_MS = 500;
const CURTAIN_MS = 1500;
/** Distance behind the right edge of the screen at which the hero is no longer visible, in pixels. */
const BEHIND_EDGE = 200;

/**
 * Shows the big awards of the chapters along a road, five at a time. The player gets an award for completing all
 * missions of a chapter. A hero stands at the award that the player has reached.
 *
 * After each claim, `eventMissionUpdate` lets the hero walk to the next award. If that is in the next group of five,
 * `playEnd` lets him leave the screen first, and `playEnd1` shows the new group, which he enters from the left.
 */
export class GuideMissionRewards extends QF_Dialog<'GuideMission/Com_Rewards_Item'> {
  /** All chapters with their awards, five of which are shown. */
  private m_aryBar: ChapterWithAward[] = [];
  /** Index in `m_aryBar` of the player's next award, whose group is shown. The window keeps it while it is closed. */
  private currIdx = -1;
  /** Whether the animation of the change to the next group is running. */
  private playEnding = false;
  /** Icon of the claimed award. Its rewards fly from there to the main interface. */
  private m_curCom_Reward: UiObject | null = null;
  private readonly ground: RunningGround;
  private readonly figure = new GameAniBase();

  constructor() {
    super('GuideMission/Com_Rewards_Item', { withBg: true });
    this.no_bars = true;
    const { view } = this;
    this.ground = new RunningGround(this, view, ResConfig.getBg('bg_roma'));
    const heroPlace = view.getChild('gp_ani').getChild('lod_Hero');
    // The hero stands at the lower edge of his place.
    this.figure.position.set(heroPlace.width / 2, heroPlace.height);
    heroPlace.node.addChild(this.figure);
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('list_reward').setRenderer(this, this.onRenderBar);
  }

  /** Opens the window. The hero runs in place while the landscape behind him moves. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.figure.setData(RUNNING_HERO, BattleConfig.DIR_RIGHT, BattleConfig.UNIT_BEHAVIOR_RUN);
    this.figure.resume();
    GameEventManager.onMsg(API.ProtoMission_MissionGetGuideMissionInfoReq, this, () => this.eventMissionUpdate());
    GameEventManager.onMsg(API.ProtoMission_MissionGetGuideMissionRewardReq, this, this.showVisitAin);
    timer.frameLoop(1, this, () => this.ground.move());
    this.eventMissionUpdate({ isFirst: true });
    guideDone();
    return true;
  }

  /**
   * Shows the award that the player must claim next. The hero walks there, except when the window has just been opened
   * (`isFirst`).
   */
  private eventMissionUpdate({ isFirst = false } = {}): void {
    if (!GuideMissionLogic.getMissionArrInfo().length) {
      this.closeInterface();
      return;
    }
    // The next five awards are just appearing. `playEnd1` updates them at the end of this animation.
    if (this.playEnding) return;

    const previousAward = this.currIdx;
    this.updateAwards();
    const hasAdvanced = !isFirst && this.currIdx !== previousAward;
    // Five awards are shown at a time. After the last of them, `playEnd` changes to the next five.
    const wasLastOfFive = (previousAward + 1) % CHAPTERS_PER_GROUP === 0;
    if (hasAdvanced && wasLastOfFive) this.playEnd();
    else this.showBar({ heroWalks: !isFirst });
  }

  private updateAwards(): void {
    this.m_aryBar = chaptersWithAward();
    this.currIdx = nextAwardIndex(this.m_aryBar.map(({ state }) => state));
  }

  /** Shows the five awards of the group. The hero walks to his place there, or stands there at once. */
  private showBar({ heroWalks }: { heroWalks: boolean }): void {
    this.view.getChild('list_reward').numItems = CHAPTERS_PER_GROUP;
    const hero = this.view.getChild('gp_ani');
    Tween.clearAll(hero);
    if (heroWalks) Tween.to(hero, { x: this.heroX }, hero.x === LEFT_OF_SCREEN ? ENTER_MS : WALK_MS);
    else hero.x = this.heroX;
  }

  /** Index of the first chapter of the shown group. */
  private get groupStart(): number {
    return CHAPTERS_PER_GROUP * Math.floor(this.currIdx / CHAPTERS_PER_GROUP);
  }

  /** Place of the award at which the hero stands, in the shown group. */
  private get heroPlace(): number {
    const group = this.m_aryBar.slice(this.groupStart, this.groupStart + CHAPTERS_PER_GROUP);
    return standIndex(group.map(({ state }) => state));
  }

  private get heroX(): number {
    return this.view.getChild('list_reward').x + FIRST_AWARD_X + AWARD_WIDTH * this.heroPlace;
  }

  // Animation of the change to the next five chapters

  /** The hero leaves the screen on the right, then a curtain sweeps across the old group. */
  private playEnd(): void {
    this.playEnding = true;
    const { view } = this;
    const [hero, curtain] = [view.getChild('gp_ani'), view.getChild('img_bg')];
    const moveCurtain = () => {
      Tween.to(curtain, { x: view.width }, CURTAIN_MS, Ease.linear, Callback.of(this, this.playEnd1));
    };
    Tween.to(hero, { x: view.width + BEHIND_EDGE }, WALK_MS, Ease.linear, Callback.of(this, moveCurtain));
  }

  /** Shows the next group. The hero enters it from the left. */
  private playEnd1(): void {
    this.stopPlayEnd();
    this.view.getChild('gp_ani').x = LEFT_OF_SCREEN;
    this.updateAwards();
    this.showBar({ heroWalks: true });
  }

  /** Stops the animation and puts the curtain back beside the screen. */
  private stopPlayEnd(): void {
    const curtain = this.view.getChild('img_bg');
    Tween.clearAll(this.view.getChild('gp_ani'));
    Tween.clearAll(curtain);
    this.playEnding = false;
    curtain.x = -curtain.width;
  }

  // Drawing and claiming the awards

  /** Draws a chapter of the shown group. A tap claims its award. */
  private onRenderBar(place: number, item: UiOf<'GuideMission/Com_Rewards_Item.list_reward_item'>): void {
    const chapter = this.m_aryBar[this.groupStart + place];
    // The last group may have fewer than five chapters.
    item.visible = !!chapter;
    if (!chapter) return;
    drawChapter(item, chapter, place);
    item.offAll(this);
    item.onClick(this, this.onClickBarItem, [place, item.getChild('btn_item')]);
  }

  /** Claims an award, or shows what it contains. The awards must be claimed in their order. */
  private onClickBarItem(place: number, slot: UiObject): void {
    const { row, state } = this.m_aryBar[this.groupStart + place];
    // The hero stands at the first award that can be claimed.
    const mustClaimEarlierFirst = place > this.heroPlace;
    if (state !== ChapterState.CLAIMABLE) {
      const hasSeveralItems = splitList(row.bigAward).length > 1;
      if (hasSeveralItems) openPanel(PanelManageIdx.COMMON_BOXREVIEW, { reward: row.bigAward, BoxCom: slot });
      else openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: row.bigAward });
    } else if (mustClaimEarlierFirst) prompt(EARLIER_FIRST_TEXT);
    else {
      // The award flies from this slot when the server has accepted the claim.
      this.m_curCom_Reward = slot;
      GuideMissionLogic.getRewardsType = ClaimedIn.WINDOW;
      GuideMissionLogic.sendGetRewards({ defId: row.id });
    }
  }

  /** Lets the claimed award fly to the main interface, and leads the hero to the next one. */
  private showVisitAin(rewardText: string): void {
    const rewards = splitList(rewardText);
    const awardIcon = this.m_curCom_Reward;
    this.m_curCom_Reward = null;
    const isClaimedHere = GuideMissionLogic.getRewardsType === ClaimedIn.WINDOW && awardIcon;
    if (isClaimedHere && canFly(rewards)) flyRewards(rewards, () => awardIcon);
    this.eventMissionUpdate();
  }

  override resize(): void {
    super.resize();
    this.ground?.resize();
    if (this.currIdx >= 0 && !this.playEnding) this.view.getChild('gp_ani').x = this.heroX;
  }

  /** Ends a running change of the group, so that the window opens with the next group. */
  override onHide(): void {
    super.onHide();
    this.stopPlayEnd();
    if (GuideMissionLogic.getMissionArrInfo().length) {
      this.updateAwards();
      this.showBar({ heroWalks: false });
    }
    this.figure.pause();
  }
}

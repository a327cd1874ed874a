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
import { ComSlot } from '../ui/widgets/ComSlot';
import { canFly, flyRewards } from '../ui/widgets/flyRewards';
import { RunningGround } from '../ui/widgets/RunningGround';
import { ChapterState, chapterState, CHAPTERS_PER_GROUP, standIndex, startIndex } from './chapterTrack';
import { GuideMissionLogic, type GuideMissionRow, MissionState } from './GuideMissionLogic';

const { API } = Proto;
const EARLIER_FIRST_TEXT = 110181;
const RUNNING_HERO = '3019';
const CLAIMED_IN_WINDOW = 1;
const AWARD_WIDTH = 210;
const AWARD_CENTER = 134;
const LEFT_OF_SCREEN = -100;

/** The chapters with an award, in order, with their states. */
function chaptersWithAward(): { row: GuideMissionRow; state: ChapterState }[] {
  const list = GuideMissionLogic.getMissionArrInfo();
  const current = GuideMissionLogic.getRow(list[0]?.defId)?.gp ?? 0;
  const claimed = list.slice(0, -1).filter(({ state }) => state === MissionState.CLAIMED).length;
  const isDone =
    claimed >= list.length - 2 &&
    list.some(({ defId, state }) => GuideMissionLogic.isFinal(defId) && state === MissionState.CLAIMABLE);
  return [...(GuideMissionLogic.arySatage ?? [])].reverse().map((row) => ({
    row,
    state: chapterState(row.gp, current, GuideMissionLogic.getMissionAryStage(), isDone),
  }));
}

export const hasAward = (): boolean => chaptersWithAward().some(({ state }) => state === ChapterState.CLAIMABLE);

/**
 * Shows the big awards of the chapters along a road, five at a time. A hero stands at the award that the player has
 * reached.
 */
export class GuideMissionRewards extends QF_Dialog<'GuideMission/Com_Rewards_Item'> {
  private m_aryBar: ReturnType<typeof chaptersWithAward> = [];
  private currIdx = -1;
  private playEnding = false;
  private m_curCom_Reward: UiObject | null = null;
  private readonly ground: RunningGround;
  private readonly figure = new GameAniBase();

  constructor() {
    super('GuideMission/Com_Rewards_Item', { withBg: true });
    this.no_bars = true;
    const { view } = this;
    this.ground = new RunningGround(this, view, ResConfig.getBg('bg_roma'));
    const place = view.getChild('gp_ani').getChild('lod_Hero');
    this.figure.position.set(place.width / 2, place.height);
    place.node.addChild(this.figure);
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('list_reward').setRenderer(this, this.onRenderBar);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.figure.setData(RUNNING_HERO, BattleConfig.DIR_RIGHT, BattleConfig.UNIT_BEHAVIOR_RUN);
    this.figure.resume();
    GameEventManager.onMsg(API.ProtoMission_MissionGetGuideMissionInfoReq, this, () => this.eventMissionUpdate());
    GameEventManager.onMsg(API.ProtoMission_MissionGetGuideMissionRewardReq, this, this.showVisitAin);
    timer.frameLoop(1, this, () => this.ground.move());
    this.eventMissionUpdate(true);
    guideDone();
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.stopPlayEnd();
    this.figure.pause();
  }

  private eventMissionUpdate(isFirst = false): void {
    if (!GuideMissionLogic.getMissionArrInfo().length) this.closeInterface();
    else if (!this.playEnding) this.showBar(isFirst);
  }

  private get groupStart(): number {
    return CHAPTERS_PER_GROUP * Math.floor(this.currIdx / CHAPTERS_PER_GROUP);
  }

  private showBar(isFirst: boolean): void {
    const before = this.currIdx;
    this.m_aryBar = chaptersWithAward();
    this.currIdx = startIndex(this.m_aryBar.map(({ state }) => state));
    if (!isFirst && (before + 1) % CHAPTERS_PER_GROUP === 0 && this.currIdx !== before) {
      this.playEnd();
      return;
    }
    const list = this.view.getChild('list_reward');
    list.numItems = CHAPTERS_PER_GROUP;
    const hero = this.view.getChild('gp_ani');
    const x = this.heroX;
    Tween.clearAll(hero);
    if (isFirst) hero.x = x;
    else Tween.to(hero, { x }, hero.x === LEFT_OF_SCREEN ? 500 : 200);
  }

  private get heroPlace(): number {
    return standIndex(
      this.m_aryBar.slice(this.groupStart, this.groupStart + CHAPTERS_PER_GROUP).map(({ state }) => state),
    );
  }

  private get heroX(): number {
    return this.view.getChild('list_reward').x + AWARD_WIDTH * this.heroPlace + AWARD_CENTER;
  }

  // Animation of the change to the next five chapters

  private playEnd(): void {
    this.playEnding = true;
    const { view } = this;
    Tween.to(
      view.getChild('gp_ani'),
      { x: view.width + 200 },
      200,
      Ease.linear,
      Callback.of(this, () => {
        Tween.to(view.getChild('img_bg'), { x: view.width }, 1500, Ease.linear, Callback.of(this, this.playEnd1));
      }),
    );
  }

  private playEnd1(): void {
    this.finishGroupChange();
    this.view.getChild('gp_ani').x = LEFT_OF_SCREEN;
    this.showBar(false);
  }

  private stopPlayEnd(): void {
    this.finishGroupChange();
    if (GuideMissionLogic.getMissionArrInfo().length) this.showBar(true);
  }

  private finishGroupChange(): void {
    const hero = this.view.getChild('gp_ani');
    const curtain = this.view.getChild('img_bg');
    Tween.clearAll(hero);
    Tween.clearAll(curtain);
    this.playEnding = false;
    curtain.x = -curtain.width;
    this.currIdx = startIndex(this.m_aryBar.map(({ state }) => state));
  }

  // Drawing and claiming the awards

  private onRenderBar(place: number, item: UiOf<'GuideMission/Com_Rewards_Item.list_reward_item'>): void {
    const chapter = this.m_aryBar[this.groupStart + place];
    // The last group may have fewer than five chapters.
    item.visible = !!chapter;
    if (!chapter) return;
    const { row, state } = chapter;
    const slot = item.getChild('btn_item');
    ComSlot.setComSlot(slot, splitList(row.bigAward)[0]).setOnClick(false);
    item.offAll(this);
    item.onClick(this, this.onClickBarItem, [place, slot]);
    const [title, text = ''] = row.describe.split(':');
    item.getChild('text_title').text = title;
    item.getChild('text_des').text = text.trim();
    item.setPage('c_type', state);
    const bar = item.getChild('bar_reward');
    bar.setPage('c_style', place === 0 ? 0 : 1);
    const list = GuideMissionLogic.getMissionArrInfo();
    const isCurrent = Number(GuideMissionLogic.getRow(list[0].defId)?.gp) === row.gp;
    bar.max = isCurrent ? list.length - 2 : 1;
    bar.value = isCurrent
      ? list.slice(1, -1).filter((mission) => mission.state === MissionState.CLAIMED).length
      : Number(state === ChapterState.CLAIMED || state === ChapterState.CLAIMABLE);
  }

  private onClickBarItem(place: number, slot: UiObject): void {
    const { row, state } = this.m_aryBar[this.groupStart + place];
    if (state !== ChapterState.CLAIMABLE) {
      if (splitList(row.bigAward).length > 1)
        openPanel(PanelManageIdx.COMMON_BOXREVIEW, { reward: row.bigAward, BoxCom: slot });
      else openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: row.bigAward });
    } else if (place > this.heroPlace) {
      prompt(EARLIER_FIRST_TEXT);
    } else {
      this.m_curCom_Reward = slot;
      GuideMissionLogic.getRewardsType = CLAIMED_IN_WINDOW;
      GuideMissionLogic.sendGetRewards({ defId: row.id });
    }
  }

  private showVisitAin(text: string): void {
    const rewards = splitList(text);
    const from = this.m_curCom_Reward;
    this.m_curCom_Reward = null;
    if (GuideMissionLogic.getRewardsType === CLAIMED_IN_WINDOW && from && canFly(rewards))
      flyRewards(rewards, () => from);
    this.eventMissionUpdate();
  }

  override resize(): void {
    super.resize();
    this.ground?.resize();
    if (this.currIdx >= 0 && !this.playEnding) this.view.getChild('gp_ani').x = this.heroX;
  }
}

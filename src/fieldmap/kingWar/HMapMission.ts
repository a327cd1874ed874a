import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import { Proto, type Reply } from '../../proto/Proto';
import { ItemEffectTweenData } from '../../ui/framework/ItemEffectTweenData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { TweenEffect } from '../../ui/framework/TweenEffect';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { canFly, rewardTarget } from '../../ui/widgets/flyRewards';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { scoreAwardKind } from '../rules';
import { Family } from '../sides';
import { slideAway } from '../hud/slideAway';

const { API } = Proto;
const TASK_TEXT = 802002;
const ALL_DONE_TEXT = 802004;
const ALL_CLAIMED_TEXT = 802020;
const PROGRESS_TEXT = 105471;
/** Page of the controller `c_state`. The other pages belong to the missions of the tutorial. */
const KING_WAR_PAGE = 3;
const SLOT_ANIMATION = 'slot_controller_1';
/**
 * Claimed rewards fly to a button. `REWARD_SPACING`: pixels between them. `MS_BETWEEN_REWARDS`: milliseconds between
 * their starts.
 */
const REWARD_SPACING = 66;
const MS_BETWEEN_REWARDS = 99;

/** Rewards for points in the current war, by rising points. The war of four servers has different rewards. */
export function scoreAwards() {
  const family = ResouMapData.inst.getMapType();
  const kind = family === Family.TREASURE ? 0 : scoreAwardKind(family === Family.FOUR_SERVERS);
  return TemplateReader.getTemplateArray(TemplateReader.DYNASTY_AWARD).filter(({ type }) => type === kind);
}

/**
 * Shows the next reward for the player's points in the king war. A tap claims the reward. The server's reply calls
 * `claimed`: the reward flies to a button, and the player's points are requested again, which shows the next reward.
 */
export class HMapMission extends QF_Window<'MainInterface/guideMission'> {
  private m_curMission: ReturnType<typeof scoreAwards>[number] | null = null;
  private m_bAllCompleted = false;

  constructor() {
    super('MainInterface/guideMission', { autoCenter: false });
    this.removeMask();
    this.view.setPage('c_state', KING_WAR_PAGE);
    this.view.onClick(this, this.onClickAward);
  }

  override resize(): void {
    super.resize();
    const scale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight);
    this.view?.setPivot(0, 0, true);
    this.view?.setXY(10 * scale, stage.height - 140 * scale);
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    GameEventManager.onMsg(API.ProtoFactionKing_FactionKingGetScoreAwardReq, this, this.claimed);
    GameEventManager.onMsg(API.ProtoFactionKing_FactionKingScoreInfoReq, this, () => this.update());
    GameEventManager.on(GameEventType.MAP_HIDE_ANI_CHANGE, this, this.UIChange);
    this.update();
    return true;
  }

  UIChange(variant: number, show: boolean, offset = 0): void {
    if (variant) slideAway(this.view, 'ani_hide1', show, offset);
  }

  private claimed({ rewardStr }: Reply<'ProtoFactionKing_FactionKingGetScoreAwardReq'>): void {
    this.showRewadsAin(splitList(rewardStr));
    ResouMapLogic.sendScoreInfo();
  }

  /** Lets the claimed rewards fly to a button one after the other. A window with the rewards would cover the map. */
  private showRewadsAin(rewards: readonly string[]): void {
    if (!canFly(rewards)) return;
    const targetCom = rewardTarget();
    rewards.forEach((data, i) => {
      const flight = { data, dropCom: this.view, dropOffsetX: REWARD_SPACING * i, targetCom, aniCom: SLOT_ANIMATION };
      const fly = () => TweenEffect.inst.createGetItemEffect(Object.assign(new ItemEffectTweenData(), flight));
      timer.once(MS_BETWEEN_REWARDS * i, this, fly, [], false);
    });
  }

  /** Shows the points that the player needs for the next reward, or that he has claimed all rewards. */
  update(): void {
    // The server sends no score for a player who has no points yet: use 0.
    const { ownScore: points = 0, awardId: lastClaimedId = 0 } = ResouMapData.ownScore ?? {};
    const awards = scoreAwards();
    const { view } = this;
    if (!awards.length) return;
    // -1 if the player has not claimed any reward yet.
    const lastClaimed = awards.findIndex(({ id }) => id === lastClaimedId);
    const last = awards.length - 1;
    this.m_bAllCompleted = lastClaimed === last;
    const award = (this.m_curMission = awards[Math.min(lastClaimed + 1, last)]);
    const isReached = !this.m_bAllCompleted && points >= award.integral;
    const progress = TemplateReader.getLanguageById2(PROGRESS_TEXT, points, award.integral);
    view.getChild('text_title').text = this.m_bAllCompleted
      ? TemplateReader.getLanguageById(ALL_DONE_TEXT)
      : `${TemplateReader.getLanguageById(TASK_TEXT)}[color=#f8da48]${progress}[/color]`;
    view.setPage('c_finish', isReached);
    const [reward = ''] = splitList(award.rewards);
    this.showReward(reward);
  }

  /** Shows a reward "type:id:amount". The slot itself has the amount 0, which hides it: a text below shows it. */
  private showReward(reward: string): void {
    const slot = this.view.getChild('com_slot_hero');
    ComSlot.setComSlot(slot.getChild('com_slot'), reward.replace(/:\d+$/, ':0'));
    slot.getChild('text_num2').text = reward.split(':')[2] ?? '';
  }

  /** Claims the next reward if the player has enough points. Otherwise lists all rewards. */
  private onClickAward(): void {
    const award = this.m_curMission;
    const points = ResouMapData.ownScore?.ownScore ?? 0;
    if (this.m_bAllCompleted) prompt(ALL_CLAIMED_TEXT);
    else if (award && points >= award.integral) ResouMapLogic.sendFactionKingGetScoreAwardReq(award.id);
    else openPanel(PanelManageIdx.HMAP_MISSION_PREVIEW);
  }
}

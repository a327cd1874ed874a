import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto, type Reply } from '../../proto/Proto';
import { ItemEffectTweenData } from '../../ui/framework/ItemEffectTweenData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { TweenEffect } from '../../ui/framework/TweenEffect';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { canFly, rewardTarget } from '../../ui/widgets/flyRewards';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { scoreAwardKind } from '../rules';
import { Family } from '../sides';
import { slideAway } from '../hud/MapSlide';

const { API } = Proto;
const TASK_TEXT = 802002;
const ALL_DONE_TEXT = 802004;
const ALL_CLAIMED_TEXT = 802020;
const OF_TEXT = 105471;
const LOOK = 3;
const SLOT = 'slot_controller_1';
/** Pixels and milliseconds between rewards that fly. */
const APART = 66;
const AFTER_EACH = 99;

/** Rewards for points, of legions and servers or of four servers. */
function scoreAwards() {
  const family = ResouMapData.inst.getMapType();
  const kind = family === Family.TREASURE ? 0 : scoreAwardKind(family === Family.FOUR_SERVERS);
  return TemplateReader.getTemplateArray(TemplateReader.DYNASTY_AWARD).filter(({ type }) => type === kind);
}

/** The next reward for the player's points; a tap claims it. */
export class HMapMission extends QF_Window<'MainInterface/guideMission'> {
  private m_curMission: ReturnType<typeof scoreAwards>[number] | null = null;
  private m_bAllCompleted = false;

  constructor() {
    super('MainInterface/guideMission', { autoCenter: false });
    this.removeMask();
    this.view.setPage('c_state', LOOK);
    this.view.onClick(this, this.onClickAward);
  }

  override resize(): void {
    super.resize();
    const scale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight);
    this.view?.setPivot(0, 0, true);
    this.view?.setXY(10 * scale, stage.height - 128 * scale);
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

  /** One after the other they fly off, so that the player sees more of the map. */
  private showRewadsAin(rewards: readonly string[]): void {
    if (!canFly(rewards)) return;
    const targetCom = rewardTarget();
    rewards.forEach((data, i) => {
      const flight = { data, dropCom: this.view, dropOffsetX: APART * i, targetCom, aniCom: SLOT };
      const fly = () => TweenEffect.inst.createGetItemEffect(Object.assign(new ItemEffectTweenData(), flight));
      timer.once(AFTER_EACH * i, this, fly, [], false);
    });
  }

  update(): void {
    // Nothing is told of a player before his first points.
    const { ownScore = 0, awardId = 0 } = ResouMapData.ownScore ?? {};
    const rows = scoreAwards();
    const { view } = this;
    if (!rows.length) return;
    const last = rows.findIndex(({ id }) => id === awardId);
    this.m_bAllCompleted = last === rows.length - 1;
    const row = (this.m_curMission = rows[Math.min(last + 1, rows.length - 1)]);
    const isReached = !this.m_bAllCompleted && ownScore >= row.integral;
    view.getChild('text_title').text = this.m_bAllCompleted
      ? TemplateReader.getLanguageById(ALL_DONE_TEXT)
      : `${TemplateReader.getLanguageById(TASK_TEXT)}[color=#f8da48]${TemplateReader.getLanguageById2(OF_TEXT, ownScore, row.integral)}[/color]`;
    view.setPage('c_finish', isReached ? 1 : 0);
    const [reward = ''] = splitList(row.rewards);
    const slot = view.getChild('com_slot_hero');
    ComSlot.setComSlot(slot.getChild('com_slot'), reward.replace(/:\d+$/, ':0'));
    slot.getChild('text_num2').text = reward.split(':')[2] ?? '';
  }

  private onClickAward(): void {
    const row = this.m_curMission;
    const points = ResouMapData.ownScore?.ownScore ?? 0;
    if (this.m_bAllCompleted) prompt(ALL_CLAIMED_TEXT);
    else if (row && points >= row.integral) ResouMapLogic.sendFactionKingGetScoreAwardReq(row.id);
    else openPanel(PanelManageIdx.HMAP_MISSION_PREVIEW);
  }
}

/** All rewards for points. */
export class HMapMissionPreview extends QF_Window<'Resource/Com_kingreward'> {
  constructor() {
    super('Resource/Com_kingreward');
    this.view.getChild('list_reward').setRenderer(this, this.showAward);
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    this.view.getChild('list_reward').numItems = scoreAwards().length;
    return true;
  }

  private showAward(index: number, row: UiOf<'Resource/Com_kingreward.list_reward_item'>): void {
    const { integral, rewards } = scoreAwards()[index];
    row.setPage('c_tyoe', index % 2);
    row.getChild('text_damage').text = String(integral);
    fillRewards(row.getChild('lst_rewards'), rewards);
  }
}

import { ComFunConfig } from '../core/ComFunConfig';
import { explain } from '../core/explain';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { EventPage } from './EventPage';
import type { EventRecord } from './eventRows';
import { KingMissionPlan } from './KingMissionPlan';
import { KingMissions } from './KingMissions';

/** State of the missions that the page shows. The values are those of its UI controller `status`. */
enum Status {
  RUNNING,
  NOT_CURRENT,
  ANNOUNCED,
}

/**
 * Page of the event dialog: missions that the king gives to all players. The missions are grouped into plans, which run
 * one after another.
 */
export class EveKingMission extends EventPage<'AcEvent/Com_KingdomTask'> {
  constructor() {
    super('AcEvent/Com_KingdomTask');
    this.view.getChild('list_task').setRenderer(this, this.drawPlan);
  }

  /** Opens the list at the current plan. */
  override onDisplay(record?: EventRecord): boolean {
    super.onDisplay(record);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.update);
    GameEventManager.on(GameEventType.KING_MISSION_UPDATE, this, this.update);
    const list = this.view.getChild('list_task');
    list.scrollToView(Math.max(0, KingMissionPlan.plans().indexOf(KingMissionPlan.getCurPlan()!)));
    return true;
  }

  /** Shows only the items that the player can already use at his level. */
  protected override showRewards(rewards: string): void {
    const isUsable = (reward: string) => {
      const item = TemplateReader.getTemplateById(TemplateReader.ITEM, reward.split(':')[1]);
      return !!item && item.useLv <= CharData.lv;
    };
    super.showRewards(splitList(rewards).filter(isUsable).join(','));
  }

  protected update(): void {
    this.view.getChild('list_task').numItems = KingMissionPlan.plans().length;
  }

  /**
   * Draws a plan, which is a group of missions. Only one plan is current: it is announced or running. A tap opens the
   * missions of a running plan, and explains any other plan.
   */
  private drawPlan(index: number, item: UiOf<'AcEvent/Com_KingdomTask.list_task_item'>): void {
    const { id, name, language_btn: help } = KingMissionPlan.plans()[index];
    const status = statusOf(id);
    const isCurrent = status !== Status.NOT_CURRENT;
    item.name = `plan_${id}`;
    item.setPage('status', status);
    // Each plan has its own picture.
    item.setPage('c_type', id - 1);
    const hasRewardToClaim = isCurrent && KingMissions.isShowRedDot();
    item.setPage('c_red', hasRewardToClaim);
    item.getChild('text_name').text = name;
    item.getChild('text_time').text = isCurrent ? currentPlanCountdown() : '';
    item.offAll(this);
    item.onClick(this, () => {
      if (status === Status.RUNNING) openPanel(PanelManageIdx.EVENT_KING_MISSION_RANK);
      else explain(help as TextId, item);
    });
  }
}

function statusOf(planId: number): Status {
  if (planId !== KingMissionPlan.getCurPlanID()) return Status.NOT_CURRENT;
  return CharData.time >= KingMissionPlan.starTime() ? Status.RUNNING : Status.ANNOUNCED;
}

/** Time until the missions of the current plan begin or end. */
function currentPlanCountdown(): string {
  const start = KingMissionPlan.starTime();
  const hasBegun = CharData.time >= start;
  const secondsLeft = (hasBegun ? KingMissionPlan.endTime() : start) - CharData.time;
  return TemplateReader.getLanguageById2(
    hasBegun ? Text.PHASE_ENDS_IN : Text.PHASE_STARTS_IN,
    ComFunConfig.frameTime(Math.max(0, secondsLeft)),
  );
}

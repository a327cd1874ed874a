import { ComFunConfig } from '../core/ComFunConfig';
import { num } from '../core/num';
import { splitList } from '../core/splitList';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { ComSlot } from '../ui/widgets/ComSlot';
import { GuideMissionLogic } from './GuideMissionLogic';
import { type GuideMissionRow, type GuideMission, missionRow, goalOf } from './missionRows';

/** Pages of the controller `c_final`. Those after `LOCKED` have the order of `MissionState`. */
enum FinalPage {
  LOCKED,
  OPEN,
  CLAIMABLE,
  CLAIMED,
}

interface Actions {
  /** Claims a mission. `iconOf` returns the icon from which each reward flies. */
  claim: (defId: number, iconOf: (index: number) => UiObject) => void;
  /** Leads the player to the place where he can do a mission. */
  goTo: (row: GuideMissionRow | undefined) => void;
}

/** The last mission of a chapter, with its progress and rewards. It is unlocked when the others are claimed. */
export class ChapterFinal {
  m_finalInfo: GuideMission | undefined;
  private m_arrReward: string[] = [];

  constructor(
    private readonly view: UiOf<'GuideMission/MainTask'>,
    private readonly actions: Actions,
  ) {
    view.getChild('lst_reward').setRenderer(this, this.drawReward);
    view.getChild('btn_function').onClick(this, this.claim);
    view.getChild('next_btn').onClick(this, this.goTo);
  }

  /** Shows the last mission of the chapter, its progress and rewards, and whether the player can claim it. */
  show(mission: GuideMission | undefined): void {
    const { view } = this;
    this.m_finalInfo = mission;
    const row = mission && missionRow(mission.defId);
    const goal = goalOf(row);
    const progress = mission && goal > 0 ? ` (${ComFunConfig.frameColorCurrAndNeed(num(mission.reachNum), goal)})` : '';
    view.getChild('text_finalTask').text = (row?.describe ?? '') + progress;
    this.m_arrReward = splitList(row?.item);
    view.getChild('lst_reward').numItems = this.m_arrReward.length;

    const page = this.page();
    view.setPage('c_final', page);
    const claimButton = view.getChild('btn_function');
    const isClaimable = page === FinalPage.CLAIMABLE;
    claimButton.setPage('c_ani', isClaimable);
    claimButton.getChild('ani_add').visible = isClaimable;
  }

  /** Whether the other missions of the chapter are claimed. */
  private get m_isOpenFinal(): boolean {
    return GuideMissionLogic.isFinalUnlocked;
  }

  private page(): FinalPage {
    const { m_finalInfo: mission, m_isOpenFinal: isUnlocked } = this;
    if (!mission || !isUnlocked) return FinalPage.LOCKED;
    // From `OPEN` on, the pages have the order of the mission's states.
    return FinalPage.OPEN + mission.state;
  }

  private drawReward(index: number, item: UiOf<'GuideMission/MainTask.lst_reward_item'>): void {
    ComSlot.setComSlot(item.getChild('com_slot'), this.m_arrReward[index]);
  }

  private claim(): void {
    const rewardList = this.view.getChild('lst_reward');
    if (this.m_finalInfo)
      this.actions.claim(this.m_finalInfo.defId, (index) => rewardList.getChildAt(index) ?? rewardList);
  }

  private goTo(): void {
    if (this.m_finalInfo) this.actions.goTo(missionRow(this.m_finalInfo.defId));
  }
}

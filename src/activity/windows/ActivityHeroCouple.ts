import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { CLAIMABLE, CLAIMED, WAITING } from '../ActivityItemInfo';
import { ActivityHeroCoupleData } from '../ActivityHeroCoupleData';
import { ActivityHeroCoupleLogic } from '../ActivityHeroCoupleLogic';
import { ActivityWindow } from '../ActivityWindow';
import { drawScore } from '../scoreBar';
import { CoupleAimTMArrSort, HeroTeamRenderer, MissionRenderer } from './coupleRows';

const { API } = Proto;

const MISSIONS_TAB = 2;
const TAB_TITLES: readonly TextId[] = [110348, 110349, 110350];
/** Kind of a claim for points. */
const BOX_REWARD = 2;

/**
 * Sets of heroes who belong together. The player registers each hero of a set whom he owns, and gets a reward for him.
 * The complete set brings another reward. The last tab has missions. Everything brings points, which open reward boxes.
 *
 * The window requests the state of the event when it opens. After that reply and after each claim, `showFirstReward`
 * scrolls to the next reward.
 */
export class ActivityHeroCouple extends ActivityWindow<'Activity/Couple'> {
  protected override readonly closesAtEnd = true;
  /** Whether the first reply since the window was opened has arrived. */
  private hasReply = false;

  constructor() {
    super('Activity/Couple', [GameEventType.HERO_STATUS_UPDATE]);
    this.view.getController('c_type').on('change', this, this.showFirstReward);
  }

  /** Requests the state of the event. The window scrolls to the first reward when the reply arrives. */
  override onDisplay(): boolean {
    if (!super.onDisplay()) return false;
    this.hasReply = false;
    GameEventManager.onMsg(API.ProtoActivity_ActivityGetLOLMsgReq, this, this.showReply);
    // After a claim, the window scrolls to the next reward.
    for (const claimReply of [
      API.ProtoActivity_ActivityGetLOLRewardReq,
      API.ProtoActivity_ActivityGetLOLMissionRewardReq,
    ] as const)
      GameEventManager.onMsg(claimReply, this, this.showFirstReward);
    ActivityHeroCoupleLogic.sendGetLOLMsg();
    return true;
  }

  /**
   * Redraws the window with the new state of the event. Scrolls only after the first reply: later ones follow a new day
   * or a lost connection, and must not scroll away from what the player is looking at.
   */
  private showReply(): void {
    if (this.hasReply) this.binding.refreshView();
    else this.showFirstReward();
    this.hasReply = true;
  }

  /** Redraws the window, and scrolls to the first entry with a reward to claim. */
  private showFirstReward(): void {
    this.binding.refreshView();
    if (this.tab === MISSIONS_TAB) {
      // Missions with a reward to claim are at the top.
      this.view.getChild('lst_answer').scrollToView(0);
      return;
    }
    const firstClaimable = ActivityHeroCoupleData.inst.getRedPointByType(this.tab);
    if (firstClaimable >= 0) this.view.getChild('lst_two').scrollToView(firstClaimable);
  }

  protected override onNewDay(): void {
    ActivityHeroCoupleLogic.sendGetLOLMsg();
  }

  /** Index of the selected tab. The first two tabs show sets of heroes, the last tab shows missions. */
  private get tab(): number {
    return this.view.getController('c_type').selectedIndex;
  }

  /** Draws the selected tab, and the reward boxes for points. */
  refresh(): void {
    const { view, tab } = this;
    const data = ActivityHeroCoupleData.inst;
    const tabs = view.getChild('lst_left');
    tabs.setRenderer(this, (index: number, item: UiOf<'Activity/Couple.lst_left_item'>) => {
      const hasReward = data.getRedPointByType(index) >= 0;
      item.text = TemplateReader.getLanguageById(TAB_TITLES[index]);
      item.showRedPoint(hasReward);
    });
    tabs.numItems = TAB_TITLES.length;
    tabs.selectedIndex = tab;

    view.getChild('lst_two').visible = tab !== MISSIONS_TAB;
    view.getChild('lst_answer').visible = tab === MISSIONS_TAB;
    // Only `ActivityCityGlory`, which uses the same component, needs this list.
    view.getChild('lst_city').visible = false;

    if (tab === MISSIONS_TAB) {
      const missions = CoupleAimTMArrSort(data.CoupleAimTMArr, data);
      const list = view.getChild('lst_answer');
      list.setRenderer(this, (index: number, item: UiOf<'Activity/target_row'>) =>
        MissionRenderer(item, missions[index], this),
      );
      list.numItems = missions.length;
    } else {
      const sets = data.getHeroCoupleByType(tab);
      const list = view.getChild('lst_two');
      list.setRenderer(this, (index: number, item: UiOf<'Activity/couple_row'>) => HeroTeamRenderer(item, sets[index]));
      list.numItems = sets.length;
    }
    this.drawBoxes();
  }

  /** Draws the player's points, and the reward boxes for them. */
  private drawBoxes(): void {
    const data = ActivityHeroCoupleData.inst;
    const boxStatus = (id: number, cost: number) => {
      if (data.ReceivedBoxID[id]) return CLAIMED;
      return data.score >= cost ? CLAIMABLE : WAITING;
    };
    const boxes = data.CoupleRewardsTMArr.map(({ id, cost, rewards }) => ({
      id,
      cost,
      rewards,
      title: String(cost),
      status: boxStatus(id, cost),
    }));
    drawScore(this.view.getChild('com_under'), data.score, boxes, (at) =>
      ActivityHeroCoupleLogic.sendGetMissionReward(BOX_REWARD, boxes[at].id),
    );
  }
}

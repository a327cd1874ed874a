import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone, thenGuideDone } from '../../core/guide';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { RechargeTab } from '../../core/RechargeTab';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { timer } from '../../engine/Timers';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { AutoState } from '../AutoState';
import { PlayerGroupsData } from '../PlayerGroupsData';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { PlayerGroupsLogic } from '../PlayerGroupsLogic';
import { keepSlots } from './keepSlots';
import { hasCard, type Slot } from './slots';

const { API } = Proto;
const NO_GROUPS_TEXT = 109043;
const WHILE_AWAY_TEXT = 109044;
/** Pages of the controller `c_panelType`. */
enum DispatchKind {
  CITY_WAR,
  FIELD_MAP,
}
/** Pages of the controllers `c_rewards` and `c_rewardsPreview`. */
enum RewardsPage {
  NONE,
  SOME,
  /** No more rewards fit: the player must claim them first. */
  FULL,
}
const EVENTS = [GameEventType.PLAYERGROUPS_UPDATE, GameEventType.RECHARGE_UPDATA, GameEventType.RMAP_MARCHING_UPDATA];
const REPLIES = [
  API.ProtoGroups_GroupsUpdateAutoInfoReq,
  API.ProtoGroups_GroupsReceiveAutoGroupAwardReq,
  API.ProtoMission_MissionGetDayMissRewardReq,
  API.ProtoPlayer_PlayerGetComRwdSignReq,
];

/**
 * Page of the troop window for an automatic dispatch, with its groups and the rewards that they have collected. Such a
 * dispatch sends its troop groups into city wars or to the field map again and again, without the player. Each group has a
 * slot on the page; the other slots are empty or locked.
 *
 * The two subclasses are the pages for city wars and for the field map: they choose the groups (`slots`), draw them
 * (`onItemRenderer`) and recall them (`recall`). `UpData` draws everything else, after each change.
 */
export abstract class Force_AutoBase extends Page<'Force/Force_Auto'> {
  abstract readonly autoType: AutoState.CITY | AutoState.RMAP;
  /** The groups in the dispatch. Despite its name, also used for the field map. */
  protected atuoCityGroupsArr: PlayerGroupsItemData[] = [];
  /** Troop group that each slot of the page shows; null for an empty slot. */
  protected slotGroups: (PlayerGroupsItemData | null)[] = [];

  constructor() {
    super('Force/Force_Auto');
    const { view } = this;
    view.getChild('lst_forceCityWar').setRenderer(this, this.onItemRenderer);
    view.getChild('btn_maxNum').onClick(this, this.AutoMaxNum);
    view.getChild('btn_backCityWar').onClick(this, this.AutoBack);
    view.getChild('btn_getAward').onClick(this, this.GetAward);
    for (const name of ['btn_start', 'btn_set'] as const) view.getChild(name).onClick(this, this.AutoStart);
    view.getChild('btn_buy').onClick(this, this.BuyPrivilege);
    view.getChild('btn_journal').onClick(this, this.ShowLog);
    view.getChild('text_tips').visible = !SysGameConfig.NOSHOWPAYFLAG;
  }

  /** Shows the groups of the automatic dispatch and their rewards, and keeps them up to date. */
  override onDisplay(): boolean {
    super.onDisplay();
    this.slotGroups = [];
    this.UpData();
    for (const type of EVENTS) GameEventManager.on(type, this, this.updateSoon);
    for (const code of REPLIES) GameEventManager.onMsg(code, this, this.updateSoon);
    // A step of the tutorial asks the player to open this page.
    guideDone();
    return true;
  }

  protected override belongingsChanged(): void {
    this.UpData();
  }

  /** Several groups often change at once: redraw only once. */
  private updateSoon(): void {
    timer.callLater(this, this.UpData);
  }

  protected abstract onItemRenderer(index: number, slot: Slot): void;
  protected abstract recall(): void;
  /** `groups`: groups in the dispatch. `most`: number of usable slots. `shown`: number of slots that are drawn. */
  protected abstract slots(): { groups: PlayerGroupsItemData[]; most: number; shown: number };
  protected abstract readonly panel: PanelManageIdx.FORCE_AUTO_CITY | PanelManageIdx.FORCE_AUTO_RMap;

  private get isForCities(): boolean {
    return this.autoType === AutoState.CITY;
  }

  /** What the dispatch has brought so far, and whether idle groups could start. Only marches have expected rewards. */
  private get progress() {
    const { inst } = PlayerGroupsData;
    return this.isForCities
      ? {
          rewards: PlayerGroupsData.AutoCWRewardArr,
          expectedRewards: [],
          areRewardsFull: PlayerGroupsData.AutoCWRewardMax,
          hasNewRewards: inst.AutoCWRewardRedP,
          canStart: inst.AutoCWIdle,
        }
      : {
          rewards: PlayerGroupsData.AutoQHRewardArr,
          expectedRewards: PlayerGroupsData.AutoQHExpectedRewardArr,
          areRewardsFull: PlayerGroupsData.AutoQHRewardMax,
          hasNewRewards: inst.AutoQHRewardRedP,
          canStart: inst.AutoQHIdle,
        };
  }

  /** Redraws the slots with the groups, the rewards and the buttons. */
  UpData(): void {
    const { view, isForCities } = this;
    const { hasNewRewards, canStart, rewards, expectedRewards, areRewardsFull } = this.progress;

    // `shownSlots` includes slots that the player cannot use yet.
    const { groups, most: usableSlots, shown: shownSlots } = this.slots();
    this.atuoCityGroupsArr = groups;
    // Groups keep their slots while the page is open, so that a tap does not meet another group.
    this.slotGroups = keepSlots(this.slotGroups, groups, shownSlots);
    view.setPage('c_panelType', isForCities ? DispatchKind.CITY_WAR : DispatchKind.FIELD_MAP);
    view.getChild('title_cityWar').text = TemplateReader.getLanguageById2(Text.FILLED_OF, groups.length, usableSlots);
    view.getChild('lst_forceCityWar').numItems = shownSlots;
    view.setPage('c_privilege', hasCard());
    view.getChild('text_tips1').text = TemplateReader.getLanguageById(groups.length ? WHILE_AWAY_TEXT : NO_GROUPS_TEXT);

    // The rewards that the player can claim, and those that the current marches on the field map will bring.
    const rewardsPage = ({ length }: string[]) => {
      if (areRewardsFull) return RewardsPage.FULL;
      return length ? RewardsPage.SOME : RewardsPage.NONE;
    };
    fillRewards(view.getChild('lst_award'), rewards.join(','));
    fillRewards(view.getChild('lst_award1'), expectedRewards.join(','));
    view.setPage('c_rewards', rewardsPage(rewards));
    view.setPage('c_rewardsPreview', rewardsPage(expectedRewards));
    view.getChild('btn_getAward').showRedPoint(hasNewRewards);

    view.getChild('btn_backCityWar').enabled = groups.length > 0;
    // Only automatic dispatches can be extended. The page for the field map also shows groups that the player has sent.
    const isAutomatic = ({ autoInfo }: PlayerGroupsItemData) => autoInfo.autoState !== AutoState.NORMAL;
    view.getChild('btn_maxNum').enabled = isForCities ? groups.length > 0 : groups.some(isAutomatic);
    view.setPage('c_open', PlayerGroupsData.inst.getAutoGroupsArr(this.autoType).length > 0);
    for (const name of ['btn_start', 'btn_set'] as const) view.getChild(name).showRedPoint(canStart);
  }

  /** Opens the window that starts the dispatch or changes its orders. */
  private AutoStart(): void {
    openPanel(this.panel, { groupsArr: [...this.atuoCityGroupsArr] }, thenGuideDone());
  }

  /** Recalls all groups. If they have earned rewards, their journal opens. */
  private AutoBack(): void {
    this.recall();
    if (this.progress.rewards.length) this.ShowLog();
  }

  /** Extends the dispatch to its longest duration. */
  private AutoMaxNum(): void {
    PlayerGroupsLogic.sendMaxTimesReq(this.autoType);
  }

  private GetAward(): void {
    PlayerGroupsLogic.sendReceiveAutoGroupAwardReq(this.autoType);
  }

  private BuyPrivilege(): void {
    openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.CARDS });
  }

  private ShowLog(): void {
    openPanel(PanelManageIdx.FORCE_AUTO_LOG, { type: this.autoType });
  }
}

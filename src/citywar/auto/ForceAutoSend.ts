import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { SysGameConfig } from '../../core/SysGameConfig';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiButton } from '../../engine/ui/UiButton';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityData } from '../../worldmap/CityData';
import { CityState } from '../../worldmap/cityRules';
import { AutoState } from '../AutoState';
import { drawGroup, drawNewGroup, type GroupRow, ROWS_BEFORE_GROUPS } from '../groupRow';
import { GroupRows } from '../GroupRows';
import { chooseTeam } from '../groupTeam';
import { HeroCityWarState } from '../HeroCityWarState';
import { HeroState } from '../HeroState';
import { PlayerGroupsData } from '../PlayerGroupsData';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import type { ForceAutoSendData } from './autoRecords';
import { fieldTeams } from './Force_AutoRMap';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { DispatchPage } from '../dispatchRules';

type Row = UiButton<'Common/auto_group_row'>;

const DEFENDS_TEXT = 501145;
const ON_THE_MARCH_TEXT = 109089;
/** Pages of the controller `c_dispatch` in the row of a group. */
enum OrdersPage {
  HAS_AUTOMATIC_ORDERS = 1,
  NO_ORDERS = 2,
}

/**
 * Window that chooses the troop groups of an automatic dispatch. Such a dispatch sends its groups into city wars or to the
 * field map again and again, without the player. Each of its groups needs a free slot (`uidsInSlots`).
 *
 * A tap on a group chooses it or removes it from the choice (`selectTeam`). The confirm button returns the choice to the
 * window that has opened this one (`determine`).
 */
export class ForceAutoSend extends QF_Window<'Common/Force_Auto_Item'> {
  /** Chosen groups by uid, in the order of the player's taps. The group objects can be outdated: read only the uids. */
  private readonly AtuoCityGroupMap = new Map<number, PlayerGroupsItemData>();
  /** All troop groups of the player, in the order of their rows. */
  private AllGroups: PlayerGroupsItemData[] = [];
  /** Keeps each group in its row while the window is open. */
  private readonly rows = new GroupRows();
  /** Number of slots that the player has for the groups of this kind of dispatch. */
  private MaxNum = 0;
  private record!: ForceAutoSendData;

  constructor() {
    super('Common/Force_Auto_Item');
    const list = this.view.getChild('lst_team');
    list.setVirtual();
    list.setRenderer(this, this.onItemRenderer);
    this.view.getChild('btn_resurrection').onClick(this, this.determine);
  }

  /** Opens the window with the groups that the player has already chosen. */
  override onDisplay(record: ForceAutoSendData | null): boolean {
    // The choice belongs to the window that opens this one, so this window is never restored by itself.
    if (!record || record.isBack()) return false;
    super.onDisplay(record);
    this.record = record;
    this.AtuoCityGroupMap.clear();
    this.rows.sortAnew();
    for (const group of record.groupsArr) this.AtuoCityGroupMap.set(group.nUID, group);
    this.MaxNum = this.inCities ? PlayerGroupsData.inst.getAutoMaxNum(AutoState.CITY) : fieldTeams();
    this.UpData();
    GameEventManager.on(GameEventType.PLAYERGROUPS_UPDATE, this, this.UpData);
    const isAnimated = false;
    const toTopOfView = true;
    this.view.getChild('lst_team').scrollToView(0, isAnimated, toTopOfView);
    return true;
  }

  protected override belongingsChanged(): void {
    this.UpData();
  }

  private get inCities(): boolean {
    return this.record.autoType === AutoState.CITY;
  }

  UpData(): void {
    this.AllGroups = this.rows.update(PlayerGroupsData.inst.getGroupsArray().sort(GroupsSort));
    this.view.getChild('lst_team').numItems = ROWS_BEFORE_GROUPS + this.AllGroups.length;
  }

  /** Draws the first row, which forms a new group, or the row of a group, which a tap chooses. */
  private onItemRenderer(index: number, row: Row): void {
    const group = this.AllGroups[index - ROWS_BEFORE_GROUPS];
    // Rows are reused: this one may have formed a new group until now.
    row.offAll(this);
    if (!group) {
      drawNewGroup(row as GroupRow);
      row.selected = false;
      row.onClick(this, this.addTeam, [row]);
      return;
    }

    row.name = `group_${group.nUID}`;
    row.setPage('c_state', pageOf(group));
    drawGroup(row as GroupRow, group);

    // Only city wars cost army food.
    const food = this.inCities ? HeroData.getCombatNeedFood(MAX_TEAM_HEROES, BattleType.COMBAT_TYPE_GCZ) : 0;
    const cost = row.getChild('lab_cost');
    cost.visible = food > 0;
    cost.getChild('title').text = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.armyFood, food);

    const { autoState } = group.autoInfo;
    // A group of the automatic city war that has no city at the moment (`CITY_IDLE`) is not marked.
    const isAutomatic = autoState !== AutoState.NORMAL && autoState !== AutoState.CITY_IDLE;
    row.setPage('c_dispatch', isAutomatic ? OrdersPage.HAS_AUTOMATIC_ORDERS : OrdersPage.NO_ORDERS);
    row.selected = this.AtuoCityGroupMap.has(group.nUID);
    row.onClick(this, this.selectTeam, [group.nUID]);
  }

  private addTeam(row: Row): void {
    // The tap has ticked the row, but a new group is not chosen yet.
    row.selected = false;
    chooseTeam();
  }

  /**
   * Uids of all groups that occupy a slot: the groups chosen in this window, and the groups of dispatches that are not
   * being changed.
   */
  private get uidsInSlots(): Set<number> {
    const { inst } = PlayerGroupsData;
    const { delGroupUids } = this.record;
    const isBeingChanged = ({ nUID }: PlayerGroupsItemData) => delGroupUids.includes(nUID);
    const otherGroups = this.inCities
      ? inst.cityWarGroups.filter((group) => !isBeingChanged(group))
      : // A group on the field map occupies its slot until it has returned.
        inst.getRMapGroupsArray().filter((group) => group.nState === HeroState.RMAP || !isBeingChanged(group));
    return new Set([...otherGroups.map(({ nUID }) => nUID), ...this.AtuoCityGroupMap.keys()]);
  }

  /** Called when the player taps a group: chooses it, or removes it from the choice. */
  private selectTeam(uid: number): void {
    guideDone();
    const group = PlayerGroupsData.inst.getGroupsByUID(uid);
    if (!group) return;
    const { uidsInSlots } = this;
    const needsSlot = !uidsInSlots.has(uid);
    const areSlotsFull = uidsInSlots.size >= this.MaxNum;
    if (this.AtuoCityGroupMap.has(uid)) this.untick(group);
    else if (needsSlot && areSlotsFull) prompt(Text.NO_FREE_SLOT);
    else if (group.getDefenseCityId()) this.askWhetherToLeave(group);
    else this.AtuoCityGroupMap.set(uid, group);
    // A tap toggles the row even if the group may not be chosen: redraw the rows, so that they show which groups are
    // chosen.
    this.UpData();
  }

  /** Removes a group from the choice, unless the player himself has sent it to the field map, where it still is. */
  private untick({ nUID }: PlayerGroupsItemData): void {
    const chosenBefore = this.record.groupsArr.find((group) => group.nUID === nUID);
    if (!this.inCities && chosenBefore && isOnPlayersMarch(chosenBefore)) {
      prompt(ON_THE_MARCH_TEXT);
      return;
    }
    // The tutorial needs the chosen group.
    if (!SysGameConfig.GUIDE_ONGOING) this.AtuoCityGroupMap.delete(nUID);
  }

  /** Asks the player whether a group may leave the city that it defends. */
  private askWhetherToLeave(group: PlayerGroupsItemData): void {
    const city = CityData.inst.getCityInfo(group.getCityID())?.m_temCity?.name ?? '';
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.FORCE_AUTO_SEND_CITYWAR,
      content: TemplateReader.getLanguageById(DEFENDS_TEXT, [group.strName, city]),
      okHandler: Callback.of(null, () => {
        this.AtuoCityGroupMap.set(group.nUID, group);
        this.UpData();
      }),
    });
  }

  /** Confirms the choice. */
  private determine(): void {
    guideDone();
    const { determineHandler } = this.record;
    // Leaves out groups that were dismissed meanwhile.
    const chosenGroups = [...this.AtuoCityGroupMap.keys()].flatMap(
      (uid) => PlayerGroupsData.inst.getGroupsByUID(uid) ?? [],
    );
    this.closeInterface();
    determineHandler?.runWith(new Map(chosenGroups.map((group) => [group.nUID, group])));
  }
}

/**
 * Sort order of the groups: those without automatic orders come first, and among them those at home. Groups that wait
 * come before groups that fight or have fallen, and older groups before younger ones.
 */
export function GroupsSort(a: PlayerGroupsItemData, b: PlayerGroupsItemData): number {
  const hasOrders = ({ autoInfo }: PlayerGroupsItemData) => Number(autoInfo.autoState !== AutoState.NORMAL);
  const isAway = ({ nState }: PlayerGroupsItemData) => Number(nState !== HeroState.NORMAL);
  const activity = ({ nStateSecond }: PlayerGroupsItemData) => nStateSecond;
  return (
    hasOrders(a) - hasOrders(b) ||
    isAway(a) - isAway(b) ||
    activity(a) - activity(b) ||
    a.nCreateTime - b.nCreateTime ||
    a.nUID - b.nUID
  );
}

/** What the row of a group shows: where the group is. */
function pageOf(group: PlayerGroupsItemData): DispatchPage {
  const isForFieldMap = group.nStateSecond === HeroCityWarState.RMAP;
  switch (group.nState) {
    case HeroState.NORMAL:
      // The player has selected the group for a march on the field map, but it is still at home.
      return isForFieldMap ? DispatchPage.SETTING_OUT : DispatchPage.FREE;
    case HeroState.CAMP:
      return DispatchPage.CAN_LEAVE_BARRACKS;
    case HeroState.CITY_AUTO:
      return DispatchPage.AUTOMATIC;
    case HeroState.CITY_WAR: {
      if (group.nStateSecond === HeroCityWarState.DEAD) return DispatchPage.BEATEN_ELSEWHERE;
      const cityState = CityData.inst.getCityInfo(group.getCityID())?.m_nState ?? 0;
      const hasBattleBegun = cityState >= CityState.FOUGHT_FOR;
      return hasBattleBegun ? DispatchPage.FIGHTING_ELSEWHERE : DispatchPage.OTHER_WAR;
    }
    default:
      return DispatchPage.BUSY_ON_MAP;
  }
}

/** Whether the player himself has sent a group to the field map, and it neither gathers nor hunts there. */
function isOnPlayersMarch({ nState, nStateSecond, autoInfo }: PlayerGroupsItemData): boolean {
  const isOnMap = nState === HeroState.RMAP;
  const wasSentByPlayer = autoInfo.autoState === AutoState.NORMAL;
  return isOnMap && wasSentByPlayer && nStateSecond === HeroCityWarState.NORMAL;
}

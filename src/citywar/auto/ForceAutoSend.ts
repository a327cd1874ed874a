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
import { drawGroup, drawNewGroup, type GroupRow } from '../groupRow';
import { GroupRows } from '../GroupRows';
import { chooseTeam } from '../groupTeam';
import { HeroCityWarState } from '../HeroCityWarState';
import { HeroState } from '../HeroState';
import { PlayerGroupsData } from '../PlayerGroupsData';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import type { ForceAutoSendData } from './autoRecords';
import { fieldTeams } from './Force_AutoRMap';
import { MessageBoxKind } from '../../core/MessageBoxKind';

type Row = UiButton<'Common/auto_group_row'>;

const DEFENDS_TEXT = 501145;
const ON_THE_MARCH_TEXT = 109089;
/**
 * Pages of the controller `c_state`, which selects the texts and buttons in the row of a group; the same values as in
 * `DispatchPage`.
 */
const FREE = 10;
const OTHER_CITY = 11;
const IN_BARRACKS = 12;
const ON_A_MAP = 13;
const FIGHTS = 14;
const BEATEN = 15;
const SETS_OUT = 20;
const AUTOMATIC = 24;

function pageOf(group: PlayerGroupsItemData): number {
  const { nState, nStateSecond } = group;
  if (nState === HeroState.NORMAL) return nStateSecond === HeroCityWarState.RMAP ? SETS_OUT : FREE;
  if (nState === HeroState.CAMP) return IN_BARRACKS;
  if (nState === HeroState.CITY_AUTO) return AUTOMATIC;
  if (nState !== HeroState.CITY_WAR) return ON_A_MAP;
  if (nStateSecond === HeroCityWarState.DEAD) return BEATEN;
  return (CityData.inst.getCityInfo(group.getCityID())?.m_nState ?? 0) < CityState.FOUGHT_FOR ? OTHER_CITY : FIGHTS;
}

/** Sort order of the groups: idle groups come first. */
export function GroupsSort(a: PlayerGroupsItemData, b: PlayerGroupsItemData): number {
  const busy = ({ autoInfo }: PlayerGroupsItemData) => Number(autoInfo.autoState !== AutoState.NORMAL);
  const away = ({ nState }: PlayerGroupsItemData) => Number(nState !== HeroState.NORMAL);
  return (
    busy(a) - busy(b) ||
    away(a) - away(b) ||
    a.nStateSecond - b.nStateSecond ||
    a.nCreateTime - b.nCreateTime ||
    a.nUID - b.nUID
  );
}

/** Window that chooses the groups of an automatic dispatch. */
export class ForceAutoSend extends QF_Window<'Common/Force_Auto_Item'> {
  /** Chosen groups by uid, in the order of the player's taps. The group objects can be outdated: read only the uids. */
  private readonly AtuoCityGroupMap = new Map<number, PlayerGroupsItemData>();
  private AllGroups: PlayerGroupsItemData[] = [];
  private readonly rows = new GroupRows();
  private MaxNum = 0;
  private record!: ForceAutoSendData;

  constructor() {
    super('Common/Force_Auto_Item');
    const list = this.view.getChild('lst_team');
    list.setVirtual();
    list.setRenderer(this, this.onItemRenderer);
    this.view.getChild('btn_resurrection').onClick(this, this.determine);
  }

  override onDisplay(record: ForceAutoSendData | null): boolean {
    if (!record || record.isBack()) return false;
    super.onDisplay(record);
    this.record = record;
    this.AtuoCityGroupMap.clear();
    this.rows.clear();
    for (const group of record.groupsArr) this.AtuoCityGroupMap.set(group.nUID, group);
    this.MaxNum = this.inCities ? PlayerGroupsData.inst.getAutoMaxNum(AutoState.CITY) : fieldTeams();
    this.UpData();
    GameEventManager.on(GameEventType.PLAYERGROUPS_UPDATE, this, this.UpData);
    this.view.getChild('lst_team').scrollToView(0, false, true);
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
    this.view.getChild('lst_team').numItems = this.AllGroups.length + 1;
  }

  private onItemRenderer(index: number, row: Row): void {
    const group = this.AllGroups[index - 1];
    const look = row as GroupRow;
    row.offAll(this);
    if (!group) {
      drawNewGroup(look);
      row.selected = false;
      row.onClick(this, this.addTeam, [row]);
      return;
    }
    row.name = `group_${group.nUID}`;
    row.setPage('c_state', pageOf(group));
    drawGroup(look, group);
    // Only city wars cost army food.
    const food = this.inCities ? HeroData.getCombatNeedFood(MAX_TEAM_HEROES, BattleType.COMBAT_TYPE_GCZ) : 0;
    const cost = row.getChild('lab_cost');
    cost.visible = food > 0;
    cost.getChild('title').text = ComFunConfig.frameAbridgeColorCurrAndNeed(CharData.armyFood, food);
    const { autoState } = group.autoInfo;
    row.setPage('c_dispatch', autoState === AutoState.NORMAL || autoState === AutoState.CITY_IDLE ? 2 : 1);
    row.selected = this.AtuoCityGroupMap.has(group.nUID);
    row.onClick(this, this.selectTeam, [group.nUID]);
  }

  private addTeam(row: Row): void {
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
    const isEdited = ({ nUID }: PlayerGroupsItemData) => delGroupUids.includes(nUID);
    const others = this.inCities
      ? inst.getAutoGroupsArr(AutoState.CITY, true).filter((group) => !isEdited(group))
      : inst.getRMapGroupsArray().filter((group) => group.nState === HeroState.RMAP || !isEdited(group));
    return new Set([...others.map(({ nUID }) => nUID), ...this.AtuoCityGroupMap.keys()]);
  }

  private selectTeam(uid: number): void {
    guideDone();
    const group = PlayerGroupsData.inst.getGroupsByUID(uid);
    if (!group) return;
    if (this.AtuoCityGroupMap.has(uid)) this.untick(group);
    else if (!this.uidsInSlots.has(uid) && this.uidsInSlots.size >= this.MaxNum) prompt(Text.NO_FREE_SLOT);
    else if (group.getDefenseCityId()) this.askWhetherToLeave(group);
    else this.AtuoCityGroupMap.set(uid, group);
    // A tap toggles the row even if the group may not be chosen: redraw the rows, so that they show which groups are
    // chosen.
    this.UpData();
  }

  private untick({ nUID }: PlayerGroupsItemData): void {
    const marches = this.record.groupsArr.some(
      (group) =>
        group.nUID === nUID &&
        group.nState === HeroState.RMAP &&
        group.autoInfo.autoState === AutoState.NORMAL &&
        group.nStateSecond === HeroCityWarState.NORMAL,
    );
    if (!this.inCities && marches) prompt(ON_THE_MARCH_TEXT);
    else if (!SysGameConfig.GUIDE_ONGOING) this.AtuoCityGroupMap.delete(nUID);
  }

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

  private determine(): void {
    guideDone();
    const { determineHandler } = this.record;
    const current = [...this.AtuoCityGroupMap.keys()].flatMap((uid) => PlayerGroupsData.inst.getGroupsByUID(uid) ?? []);
    this.closeInterface();
    determineHandler?.runWith(new Map(current.map((group) => [group.nUID, group])));
  }
}

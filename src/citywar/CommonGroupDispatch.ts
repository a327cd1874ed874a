import { BattleType } from '../core/BattleType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { isRepeatedTap } from '../core/isRepeatedTap';
import { guideDone, thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { cityName, heroName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { SysGameConfig } from '../core/SysGameConfig';
import { MAX_TEAM_HEROES } from '../core/teamPlaces';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { ResouMapData } from '../fieldmap/ResouMapData';
import { HeroData } from '../hero/heroes/HeroData';
import { LegionLogic } from '../legion/LegionLogic';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { CityData } from '../worldmap/CityData';
import { CityState, WarType } from '../worldmap/cityRules';
import { TutorialWar } from './war/CityWarData';
import { takesAutoGroups } from './auto/cityRows';
import { AutoState } from './AutoState';
import { withdraw } from './callBack';
import type { CommonGroupDispatchParam } from './CommonGroupDispatchParam';
import { DispatchPage, dispatchPage, onSortGroup } from './dispatchRules';
import { drawGroup, drawNewGroup, type GroupRow, ROWS_BEFORE_GROUPS } from './groupRow';
import { exists, GroupRows } from './GroupRows';
import { chooseTeam } from './groupTeam';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';
import { CityWarLogic } from './CityWarLogic';
import { hasFallenIn } from './revivals';
import { sendToWar } from './sendToWar';
import { MessageBoxKind } from '../core/MessageBoxKind';
import { GroupRevivals } from './GroupRevivals';

const FELL_AT_TEXT = 108590;
const NO_TEAM_READY_TEXT = 108591;
const AWAITS_NPCS_TEXT = 501119;
const AWAITS_WAR_TEXT = 501120;
/** Milliseconds from the choice of a group until `choose` is called, so that this window has closed by then. */
const MS_BEFORE_CALLBACK = 100;
const CHANGES = [GameEventType.PLAYERGROUPS_UPDATE, GameEventType.LEGION_BARRACKS_UPDATE, GameEventType.CITY_UPDATE];

/** Whether a group is ready for a war. A dismissed group keeps its row in the open list, but cannot be sent. */
const canBeSent = (group: PlayerGroupsItemData): boolean =>
  exists(group) && group.nStateSecond === HeroCityWarState.NORMAL;

/**
 * Window that chooses a troop group for a war, the barracks or a march, and revives groups that have fallen in the war. The
 * destination is in the parameters (`nType`). `update` lists the groups. The button in the row of a group sends, revives or
 * withdraws it (`onClickJump`), depending on where the group is.
 */
export class CommonGroupDispatch extends QF_Window<'Common/Force_Dispatch'> {
  private m_param!: CommonGroupDispatchParam;
  private m_aryGroups: PlayerGroupsItemData[] = [];
  private readonly rows = new GroupRows();
  /**
   * Set after the player has sent or revived groups: the window then closes as soon as no group is left to send or
   * revive.
   */
  private m_isAutoClose = false;
  private readonly revivals = new GroupRevivals(
    () => this.fallen,
    () => (this.m_isAutoClose = true),
  );

  constructor() {
    super('Common/Force_Dispatch');
    const { view } = this;
    const list = view.getChild('lst_team');
    list.setVirtual();
    list.setRenderer(this, this.onItemRenderer);
    view.getChild('btn_resurrection').onClick(this, () => this.revivals.onClickRebirthAll());
    view.getChild('btn_rmap_right_up_close').onClick(this, this.CloseUI);
  }

  /** Opens the window, in which the player chooses a group for the destination that `param` names. */
  override onDisplay(param: CommonGroupDispatchParam): boolean {
    super.onDisplay(param);
    this.m_param = param;
    this.rows.sortAnew();
    // The window closes by itself only after the player has sent or revived groups.
    this.m_isAutoClose = false;
    // The player cannot take part in the king war without a team, so a tap beside the window does not close it.
    this.view.setPage('c_type', this.isKingsWar);
    this.setMaskClick(!this.isKingsWar);
    this.update();
    this.scrollToStart();
    for (const type of CHANGES) GameEventManager.on(type, this, this.updateSoon);
    return true;
  }

  /** Scrolls to the first group that can be revived if the player wants to revive groups, otherwise to the first row. */
  private scrollToStart(): void {
    const toRevive = this.m_param.isLocationRebirth ? this.fallen : [];
    // If the player's items are not enough for any fallen group, scroll to the first one: its button shows where to get
    // more items.
    const group = toRevive.find((fallen) => this.revivals.canRevive(fallen)) ?? toRevive[0];
    const row = group ? this.m_aryGroups.indexOf(group) + ROWS_BEFORE_GROUPS : 0;
    this.view.getChild('lst_team').scrollToView(row, false, true);
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private get isKingsWar(): boolean {
    return this.m_param.nType === HeroState.DYNASTY;
  }

  /** Listed groups that have fallen in the war for which the window is open. */
  private get fallen(): PlayerGroupsItemData[] {
    return this.m_aryGroups.filter((group) => exists(group) && hasFallenIn(group, this.m_param.cityId));
  }

  /** Several groups and cities often change at once: redraw only once. */
  private updateSoon(): void {
    timer.callLater(this, this.update);
  }

  private get isForCityWar(): boolean {
    return this.m_param.nType === HeroState.CITY_WAR;
  }

  /**
   * Lists the groups, and offers to revive those that have fallen in the war. Closes the window when the player has sent
   * or revived the last group.
   */
  update(): void {
    this.revivals.updateLimit(this.m_param.nFormationID);
    this.findGroups();
    const canRevive = this.showRevivals();
    // The height of the rows depends on that of the list, which shares its room with the button that revives groups.
    this.view.getChild('lst_team').numItems = ROWS_BEFORE_GROUPS + this.m_aryGroups.length;
    this.view.setPage('c_tips', !this.m_aryGroups.length);
    this.view.getChild('text_none').text = reasonForNoGroups();
    const canSend = this.m_aryGroups.some(canBeSent);
    const hasSentOrRevived = this.m_isAutoClose;
    if (hasSentOrRevived && !canRevive && !canSend) this.closeInterface();
  }

  /**
   * Shows the button that revives all groups that have fallen in the war, and how many items the player has for it.
   * Returns whether he can revive any of them.
   */
  private showRevivals(): boolean {
    const { view } = this;
    const fallen = this.isForCityWar ? this.fallen : [];
    const canRevive = fallen.some((group) => this.revivals.canRevive(group));
    view.setPage('c_res', this.isForCityWar);
    view.setPage('c_resurrection', fallen.length > 0);
    view.getChild('btn_resurrection').enabled = canRevive;
    view.getChild('text_num').text = fallen.length ? `${this.revivals.itemName}: ${this.revivals.itemCount}` : '';
    return canRevive;
  }

  /**
   * Finds the groups to list. For a city war, the player can choose any group. For other destinations, he can choose groups at
   * home, and also sees those that are already there.
   */
  private findGroups(): void {
    const { nType: destination } = this.m_param;
    const isListed = ({ nState: place }: PlayerGroupsItemData) =>
      this.isForCityWar || place === HeroState.NORMAL || place === destination;
    const groups = PlayerGroupsData.inst.getGroupsArray().filter(isListed);
    // Groups that can be revived in this war stand higher in the list, so `onSortGroup` needs its city and its limit.
    if (this.isForCityWar)
      for (const group of groups)
        Object.assign(group, { nMaxRebirthValue: this.revivals.m_nMaxRebirthValue, curCityID: this.m_param.cityId });
    this.m_aryGroups = this.rows.update(groups.sort(onSortGroup));
  }

  /** Draws the first row, which forms a new group, or the row of one of the player's groups. */
  private onItemRenderer(index: number, row: GroupRow): void {
    const group = this.m_aryGroups[index - ROWS_BEFORE_GROUPS];
    // Rows are reused: this one may have formed a new group until now.
    row.offAll(this);
    const automatic = row.getChild('btn_guaji');
    automatic.visible = !!group && this.canDispatchAutomatically(group);
    if (!group) {
      drawNewGroup(row);
      row.onClick(this, () => chooseTeam(0, thenGuideDone()));
      return;
    }
    row.setPage('c_state', this.pageOf(group));
    drawGroup(row, group);
    // The list begins with the groups that can be sent at once: the button of the first one is the main button.
    row.getChild('btn_item1').setPage('c_main', group === this.m_aryGroups.find(canBeSent));
    automatic.offAll(this).onClick(this, this.onGuaji, [group.nUID]);
    row.getChild('btn_item0').offAll(this).onClick(this, this.dismiss, [group.nUID]);
    row.getChild('btn_item1').offAll(this).onClick(this, this.onClickJump, [group.nUID]);
  }

  private pageOf(group: PlayerGroupsItemData): DispatchPage {
    return dispatchPage(group, this.m_param.nType, this.m_param.cityId);
  }

  private dismiss(uid: number): void {
    // The player still chooses among his groups, so the window must not close yet.
    this.m_isAutoClose = false;
    PlayerGroupsLogic.sendGroupsDismissGroupsReq(uid, this.m_param.cityId);
  }

  /** Called when the player taps the second button in the row of a group, which sends, revives or withdraws it. */
  private onClickJump(uid: number): void {
    // `getGroupsByUID` does not find the group that the tutorial makes up.
    const group = PlayerGroupsData.inst.getGroupsArray().find(({ nUID }) => nUID === uid);
    // Ignore a repeated tap: the button that has just sent a group now withdraws the group.
    if (!group || isRepeatedTap()) return;
    // Only a revival and `onDispatch` let the window close by itself afterwards.
    this.m_isAutoClose = false;
    switch (this.pageOf(group)) {
      case DispatchPage.FIGHTING_HERE:
        withdraw(group);
        break;
      case DispatchPage.IN_BARRACKS:
        LegionLogic.sendBarracksDelete(group.nBattleUID);
        break;
      case DispatchPage.REVIVE:
        this.revivals.revive(group);
        break;
      case DispatchPage.OTHER_WAR:
        this.leaveOtherWar(group);
        break;
      default:
        this.onDispatch(group);
    }
  }

  /** Sends a group that waits in another war. If it waits for a declared war or for NPCs, asks the player first. */
  private leaveOtherWar(group: PlayerGroupsItemData): void {
    const city = CityData.inst.getCityInfo(group.getCityID());
    const awaitsWar = city?.m_nState === CityState.DECLARED;
    const awaitsNpcs = city?.m_nWarType === WarType.NPC;
    if (!awaitsWar && !awaitsNpcs) {
      this.onDispatch(group);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: awaitsWar ? MessageBoxID.GROUP_DISPATCH_DECLARE_WAR : MessageBoxID.GROUP_DISPATCH_NPC_ATTACK,
      content: TemplateReader.getLanguageById(awaitsWar ? AWAITS_WAR_TEXT : AWAITS_NPCS_TEXT),
      okHandler: Callback.of(this, this.onDispatch, [group]),
    });
  }

  // Sending groups

  /** Sends a group to the destination of this window: a city war, the legion's barracks, or a map. */
  private onDispatch(group: PlayerGroupsItemData): void {
    switch (this.m_param.nType) {
      case HeroState.CITY_WAR:
        if (hasEnoughFood()) this.sendToCityWar(group);
        break;
      case HeroState.CAMP:
        if (hasEnoughFood()) LegionLogic.sendBarracksDispatch(group.nUID);
        break;
      default:
        this.sendToMap(group);
    }
  }

  /** Sends a group to the field map or to the map of the king war. */
  private sendToMap(group: PlayerGroupsItemData): void {
    // Selects the group on the map, unless the player has selected another one there.
    ResouMapData.CurrTeamUid ||= group.nUID;
    const { m_param: param } = this;
    if (this.isKingsWar) {
      param.choose(group);
      return;
    }
    PlayerGroupsLogic.sendGroupsStatusReq(group.nUID, HeroCityWarState.RMAP);
    const isInAutomaticWar = group.autoInfo.autoState === AutoState.CITY;
    if (isInAutomaticWar) PlayerGroupsLogic.sendCancelAutoGroupsReq([group.nUID]);
    if (param.args) timer.once(MS_BEFORE_CALLBACK, param, param.choose, [group]);
    else param.choose(group);
    this.closeInterface();
  }

  /** Sends a group into the war for which the window is open. */
  private sendToCityWar(group: PlayerGroupsItemData): void {
    const isTutorialWar = CityWarLogic.cityWarData?.guideState === TutorialWar.WAITING;
    if (SysGameConfig.GUIDE_ONGOING && isTutorialWar) {
      // The client simulates this war, and only needs the group's first hero for it.
      SysGameConfig.GUIDE_CITYWARD_HEROTEAM_ID = group.aryValidHeroID[0] ?? 0;
      this.closeInterface();
      guideDone();
      return;
    }
    sendToWar(group, this.m_param.cityId, this.m_param.side, () => (this.m_isAutoClose = true));
  }

  /** Whether the player can start an automatic dispatch of the group to this city. */
  private canDispatchAutomatically({ autoInfo, nState }: PlayerGroupsItemData): boolean {
    return (
      this.isForCityWar &&
      takesAutoGroups(this.m_param.cityId) &&
      PlayerGroupsData.isAutoCWOpen() &&
      nState === HeroState.NORMAL &&
      autoInfo.autoState === AutoState.NORMAL
    );
  }

  /** Opens the window that sets up an automatic dispatch of the group to this city. */
  private onGuaji(uid: number): void {
    if (PlayerGroupsData.inst.getIsAutoMax(AutoState.CITY)) {
      prompt(Text.NO_FREE_SLOT);
      return;
    }
    const group = PlayerGroupsData.inst.getGroupsByUID(uid);
    if (group) openPanel(PanelManageIdx.FORCE_AUTO_CITY, { groupsArr2: [group], optionalCityId: this.m_param.cityId });
  }

  // Closing the window

  /** The player cannot take part in the king war without a team: he must choose one or leave the war. */
  override closeInterface(): void {
    if (this.isKingsWar) prompt(Text.CHOOSE_TEAM_FIRST);
    else super.closeInterface();
  }

  /** Called by the button that leaves the king war. */
  private CloseUI(): void {
    if (this.isKingsWar) ManageBasis.SceneManage.ComeBackScene();
    else this.closeInterface();
  }
}

/** Text for an empty list: a group of the player that has fallen, or the advice to form a new one. */
function reasonForNoGroups(): string {
  const fallen = PlayerGroupsData.inst.getGroupsArray().find((group) => hasFallenIn(group, group.getCityID()));
  if (!fallen) return TemplateReader.getLanguageById(NO_TEAM_READY_TEXT);
  const heroNames = fallen.aryValidHeroID.map(heroName).join(', ');
  return TemplateReader.getLanguageById2(FELL_AT_TEXT, heroNames, cityName(fallen.getCityID()));
}

/** Whether the player has enough food to send a group to a city. If not, a window shows him where he can get more. */
function hasEnoughFood(): boolean {
  const foodCost = HeroData.getCombatNeedFood(MAX_TEAM_HEROES, BattleType.COMBAT_TYPE_GCZ);
  if (CharData.armyFood >= foodCost) return true;
  const missing = { itemID: SysGameConfig.PLAYER_ATTR_FOOD, demandNum: foodCost };
  openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, missing);
  return false;
}

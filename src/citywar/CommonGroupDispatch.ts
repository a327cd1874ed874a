import { BattleType } from '../core/BattleType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { isRepeatedTap } from '../core/isRepeatedTap';
import { guideDone, thenGuideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { MessageBoxID } from '../core/MessageBoxID';
import { cityName, heroName } from '../core/names';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { RechargeTab } from '../core/RechargeTab';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { MAX_TEAM_HEROES } from '../core/teamPlaces';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { report } from '../engine/report';
import { timer } from '../engine/Timers';
import { ResouMapData } from '../fieldmap/ResouMapData';
import { HeroData } from '../hero/heroes/HeroData';
import { HeroTeamLogic } from '../hero/teams/HeroTeamLogic';
import { BagData } from '../items/BagData';
import { itemRow } from '../items/itemRow';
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
import { drawGroup, drawNewGroup, type GroupRow } from './groupRow';
import { exists, GroupRows } from './GroupRows';
import { chooseTeam } from './groupTeam';
import { HeroCityWarState } from './HeroCityWarState';
import { HeroState } from './HeroState';
import { PlayerGroupsData } from './PlayerGroupsData';
import type { PlayerGroupsItemData } from './PlayerGroupsItemData';
import { PlayerGroupsLogic } from './PlayerGroupsLogic';
import { CityWarLogic } from './CityWarLogic';
import { costOf, hasFallenIn, revivalLimit, revivalPlan } from './revivals';
import { sendToWar } from './sendToWar';
import { MessageBoxKind } from '../core/MessageBoxKind';

const HIGHER_VIP_REVIVES_TEXT = 503019;
const FELL_AT_TEXT = 108590;
const NO_TEAM_READY_TEXT = 108591;
const AWAITS_NPCS_TEXT = 501119;
const AWAITS_WAR_TEXT = 501120;
/** Milliseconds from the choice of a group until `choose` is called, so that this window has closed by then. */
const MS_BEFORE_CALLBACK = 100;
const CHANGES = [GameEventType.PLAYERGROUPS_UPDATE, GameEventType.LEGION_BARRACKS_UPDATE, GameEventType.CITY_UPDATE];

/**
 * Window that chooses a troop group for a war, the barracks or a march, and revives groups that have fallen in the war.
 */
export class CommonGroupDispatch extends QF_Window<'Common/Force_Dispatch'> {
  private m_param!: CommonGroupDispatchParam;
  private m_aryGroups: PlayerGroupsItemData[] = [];
  private readonly rows = new GroupRows();
  private m_nMaxRebirthValue = 0;
  private m_isUplevelVIP = false;
  /**
   * Set after the player has sent or revived groups: the window then closes as soon as no group is left to send or
   * revive.
   */
  private m_isAutoClose = false;
  private readonly m_nCostItemID = numberSetting(Setting.REVIVE_ITEM);
  private readonly m_aryCost = TemplateReader.getGameConfig(Setting.REVIVAL_PRICES);

  constructor() {
    super('Common/Force_Dispatch');
    const { view } = this;
    const list = view.getChild('lst_team');
    list.setVirtual();
    list.setRenderer(this, this.onItemRenderer);
    view.getChild('btn_resurrection').onClick(this, this.onClickRebirthAll);
    view.getChild('btn_rmap_right_up_close').onClick(this, this.CloseUI);
  }

  override onDisplay(param: CommonGroupDispatchParam): boolean {
    super.onDisplay(param);
    this.m_param = param;
    this.rows.clear();
    this.m_isAutoClose = false;
    this.view.setPage('c_type', this.isKingsWar);
    this.setMaskClick(!this.isKingsWar);
    this.update();
    const toRevive = param.isLocationRebirth ? this.fallen : [];
    // If the player's items are not enough for any fallen group, scroll to the first one: its button shows where to get
    // more items.
    const first = toRevive.find((group) => this.canRevive(group)) ?? toRevive[0];
    this.view.getChild('lst_team').scrollToView(first ? this.m_aryGroups.indexOf(first) + 1 : 0, false, true);
    for (const type of CHANGES) GameEventManager.on(type, this, this.updateSoon);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private get isKingsWar(): boolean {
    return this.m_param.nType === HeroState.DYNASTY;
  }

  private get itemCount(): number {
    return BagData.inst.getItemNum(this.m_nCostItemID);
  }

  private get fallen(): PlayerGroupsItemData[] {
    return this.m_aryGroups.filter((group) => exists(group) && hasFallenIn(group, this.m_param.cityId));
  }

  /**
   * Whether a fallen group can be revived: the player has enough items, and a revival is left or would be allowed at a
   * higher VIP level.
   */
  private canRevive(group: PlayerGroupsItemData): boolean {
    return (
      hasFallenIn(group, this.m_param.cityId) &&
      this.itemCount >= costOf(group, this.m_aryCost) &&
      (group.getRebirthValue() < this.m_nMaxRebirthValue || this.m_isUplevelVIP)
    );
  }

  /** Several groups and cities often change at once: redraw only once. */
  private updateSoon(): void {
    timer.callLater(this, this.update);
  }

  update(): void {
    const { nType, nFormationID, cityId } = this.m_param;
    const { view } = this;
    if (!TemplateReader.getTemplateById(TemplateReader.FORMATION, nFormationID))
      report(`CommonGroupDispatch: no battle type ${nFormationID}`);
    const { most, canGrow } = revivalLimit(nFormationID);
    [this.m_nMaxRebirthValue, this.m_isUplevelVIP] = [most, canGrow];
    const inWar = nType === HeroState.CITY_WAR;
    const groups = PlayerGroupsData.inst
      .getGroupsArray()
      .filter(({ nState }) => inWar || nState === HeroState.NORMAL || nState === nType);
    for (const group of groups)
      if (inWar) {
        group.nMaxRebirthValue = most;
        group.curCityID = cityId;
      }
    this.m_aryGroups = this.rows.update(groups.sort(onSortGroup));
    view.getChild('lst_team').numItems = this.m_aryGroups.length + 1;

    const fallen = inWar ? this.fallen : [];
    const canRevive = fallen.some((group) => this.canRevive(group));
    view.setPage('c_res', inWar);
    view.setPage('c_resurrection', fallen.length ? 1 : 0);
    view.getChild('btn_resurrection').enabled = canRevive;
    view.getChild('text_num').text = fallen.length
      ? `${itemRow(this.m_nCostItemID)?.name ?? ''}: ${this.itemCount}`
      : '';
    view.setPage('c_tips', this.m_aryGroups.length ? 0 : 1);
    const beaten = PlayerGroupsData.inst.getGroupsArray().find((one) => hasFallenIn(one, one.getCityID()));
    view.getChild('text_none').text = beaten
      ? TemplateReader.getLanguageById2(
          FELL_AT_TEXT,
          beaten.aryValidHeroID.map(heroName).join(', '),
          cityName(beaten.getCityID()),
        )
      : TemplateReader.getLanguageById(NO_TEAM_READY_TEXT);
    if (
      this.m_isAutoClose &&
      !canRevive &&
      !this.m_aryGroups.some((group) => exists(group) && group.nStateSecond === HeroCityWarState.NORMAL)
    )
      this.closeInterface();
  }

  private onItemRenderer(index: number, row: GroupRow): void {
    const group = this.m_aryGroups[index - 1];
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
    automatic.offAll(this).onClick(this, this.onGuaji, [group.nUID]);
    row.getChild('btn_item0').offAll(this).onClick(this, this.dismiss, [group.nUID]);
    row.getChild('btn_item1').offAll(this).onClick(this, this.onClickJump, [group.nUID]);
  }

  private pageOf(group: PlayerGroupsItemData): DispatchPage {
    return dispatchPage(group, this.m_param.nType, this.m_param.cityId);
  }

  private dismiss(uid: number): void {
    this.m_isAutoClose = false;
    PlayerGroupsLogic.sendGroupsDismissGroupsReq(uid, this.m_param.cityId);
  }

  private onClickJump(uid: number): void {
    const group = PlayerGroupsData.inst.getGroupsArray().find(({ nUID }) => nUID === uid);
    // Ignore a repeated tap: the button that has just sent a group now withdraws the group.
    if (!group || isRepeatedTap()) return;
    this.m_isAutoClose = false;
    switch (this.pageOf(group)) {
      case DispatchPage.FIGHTING_HERE:
        withdraw(group);
        break;
      case DispatchPage.IN_BARRACKS:
        LegionLogic.sendBarracksDelete(group.nBattleUID);
        break;
      case DispatchPage.REVIVE:
        this.revive(group);
        break;
      case DispatchPage.OTHER_WAR:
        this.leaveOtherWar(group);
        break;
      default:
        this.onDispatch(group);
    }
  }

  /**
   * Sends a group that takes part in another war. If that war is only declared or is against NPCs, asks the player
   * first, because the group would miss the fight.
   */
  private leaveOtherWar(group: PlayerGroupsItemData): void {
    const city = CityData.inst.getCityInfo(group.getCityID());
    const isDeclared = city?.m_nState === CityState.DECLARED;
    if (!isDeclared && city?.m_nWarType !== WarType.NPC) {
      this.onDispatch(group);
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: isDeclared ? MessageBoxID.GROUP_DISPATCH_DECLARE_WAR : MessageBoxID.GROUP_DISPATCH_NPC_ATTACK,
      content: TemplateReader.getLanguageById(isDeclared ? AWAITS_WAR_TEXT : AWAITS_NPCS_TEXT),
      okHandler: Callback.of(this, this.onDispatch, [group]),
    });
  }

  // Reviving fallen groups

  private revive(group: PlayerGroupsItemData): void {
    const cost = costOf(group, this.m_aryCost);
    if (group.getRebirthValue() >= this.m_nMaxRebirthValue) {
      this.offerVip();
      return;
    }
    if (this.itemCount < cost) {
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: this.m_nCostItemID, demandNum: cost });
      return;
    }
    this.m_isAutoClose = true;
    HeroTeamLogic.sendRebirth('', group.getCityID(), [group.nBattleUID]);
  }

  private offerVip(): void {
    if (!this.m_isUplevelVIP) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(HIGHER_VIP_REVIVES_TEXT),
      rightBtn: TemplateReader.getLanguageById(Text.LOOK_AT_VIP),
      okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG, { tab: RechargeTab.VIP })),
    });
  }

  private get planRevivals() {
    return revivalPlan(this.fallen, this.itemCount, this.m_nMaxRebirthValue, this.m_aryCost);
  }

  private onClickRebirthAll(): void {
    const { groups, total } = this.planRevivals;
    if (!groups.length) {
      this.offerVip();
      return;
    }
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      about: () => this.planRevivals.total,
      content: TemplateReader.getLanguageById(Text.REVIVE_ALL, [total, itemRow(this.m_nCostItemID)?.name]),
      okHandler: Callback.of(this, this.onMBClickRebirthAll),
    });
  }

  /**
   * Called when the player confirms that all fallen groups are revived. Chooses the groups again, because groups and
   * items may have changed since the question opened.
   */
  private onMBClickRebirthAll(): void {
    const { groups } = this.planRevivals;
    if (!groups.length) return;
    this.m_isAutoClose = true;
    HeroTeamLogic.sendRebirth(
      '',
      this.m_param.cityId,
      groups.map((group) => group.nBattleUID),
    );
  }

  // Sending groups

  private onDispatch(group: PlayerGroupsItemData): void {
    const { nType } = this.m_param;
    if (nType === HeroState.CITY_WAR || nType === HeroState.CAMP) {
      const demandNum = HeroData.getCombatNeedFood(MAX_TEAM_HEROES, BattleType.COMBAT_TYPE_GCZ);
      if (CharData.armyFood < demandNum)
        openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: SysGameConfig.PLAYER_ATTR_FOOD, demandNum });
      else if (nType === HeroState.CAMP) LegionLogic.sendBarracksDispatch(group.nUID);
      else this.sendToCityWar(group);
      return;
    }
    ResouMapData.CurrTeamUid ||= group.nUID;
    if (nType === HeroState.DYNASTY) this.m_param.choose(group);
    else this.sendToFieldMap(group);
  }

  private sendToCityWar(group: PlayerGroupsItemData): void {
    if (SysGameConfig.GUIDE_ONGOING && CityWarLogic.cityWarData?.guideState === TutorialWar.WAITING) {
      SysGameConfig.GUIDE_CITYWARD_HEROTEAM_ID = group.aryValidHeroID[0] ?? 0;
      this.closeInterface();
      guideDone();
      return;
    }
    sendToWar(group, this.m_param.cityId, this.m_param.side, () => (this.m_isAutoClose = true));
  }

  private sendToFieldMap(group: PlayerGroupsItemData): void {
    PlayerGroupsLogic.sendGroupsStatusReq(group.nUID, HeroCityWarState.RMAP);
    if (group.autoInfo.autoState === AutoState.CITY) PlayerGroupsLogic.sendCancelAutoGroupsReq([group.nUID]);
    const { m_param: param } = this;
    if (param.args) timer.once(MS_BEFORE_CALLBACK, param, param.choose, [group]);
    else param.choose(group);
    this.closeInterface();
  }

  /** Whether the player can start an automatic dispatch of the group to this city. */
  private canDispatchAutomatically({ autoInfo, nState }: PlayerGroupsItemData): boolean {
    return (
      this.m_param.nType === HeroState.CITY_WAR &&
      takesAutoGroups(this.m_param.cityId) &&
      PlayerGroupsData.isAutoCWOpen() &&
      nState === HeroState.NORMAL &&
      autoInfo.autoState === AutoState.NORMAL
    );
  }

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

  private CloseUI(): void {
    if (this.isKingsWar) ManageBasis.SceneManage.ComeBackScene();
    else this.closeInterface();
  }
}

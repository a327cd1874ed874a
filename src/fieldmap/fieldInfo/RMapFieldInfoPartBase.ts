import { AutoState } from '../../citywar/AutoState';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import type { UiLoader } from '../../engine/ui/UiLoader';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { UiProgressBar } from '../../engine/ui/UiProgressBar';
import { TechLogic } from '../../home/TechLogic';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { payOrSource } from '../../ui/widgets/costLine';
import { askToGiveUp } from '../giveUpPlots';
import { MarchStatus } from '../MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { ElementType, HUNTED_TYPES, OCCUPY_PLOT_ORDER } from '../rules';
import { TeamMoveData } from '../TeamMoveData';
import { routeLength } from '../travel';
import { changeProtection, setAutoPick } from '../windows/marchPanel';
import { activityDrops } from './activityDrops';
import { elementAt, type PartData } from './details';

export const enum Order {
  SEND = 1,
  AMBUSH = 2,
  OCCUPY = 3,
}

/** Buttons that send a team. Only one of them is visible at a time. */
const SEND_BUTTONS = ['Btn_Attack', 'Btn_collect', 'Btn_recall', 'Btn_hunter', 'Btn_dispath'];
const EXPLANATION_SHOWN = 'OK';
/** The `collectOrHuntType` of an order for the element on the cell. */
const GO_ORDER = 1;
const ATTACK_TEXT = Text.FIELD_ATTACK;
/** Id of the item whose amount the list of drops always shows. The amounts of most other items are hidden. */
const COUNTED_ITEM = '10036';
/** Types of elements that a march takes as a whole. Their progress is shown as "0/1" instead of an amount. */
const INDIVISIBLE_TYPES: readonly number[] = [ElementType.WAR_CHEST, ElementType.WAR_GRAIL, ElementType.RUIN];
const NEEDS_TECH_TEXT = 800042;
const TRUCE_TEXT = Text.TRUCE_HOLDS;
const NEEDS_BUILDING_TEXT = 800238;
const ABOUT_AMBUSH_TEXT = 9900034;
const AMBUSH_TEXT = 800255;
const PROTECT_TEXT = Text.MARCH_PROTECT;
const END_PROTECTION_TEXT = Text.MARCH_PROTECTION_END;
const OCCUPY_TEXT = 802108;
const GIVE_UP_TEXT = 802109;
const GATHERED_TEXT = 800146;
const TIME_LEFT_TEXT = 800147;

/**
 * Base class for the bodies of `RMapFieldInfo`, the parts of that window that depend on what is on the cell. Handles
 * what all bodies show: the march on the cell, the owner of the plot, the route, and the orders.
 */
export class RMapFieldInfoPartBase extends ComponentBasis {
  /** The team whose route to the cell was last computed. */
  static CurrSelectTeamUid: number | string = 0;
  protected hlTMData!: PartData['hlTMData'];
  protected detailsData!: PartData['detailsData'];
  protected collectingMarch: PartData['collectingMarch'] = null;
  protected ShowDropArr: string[] = [];
  protected ShowActDropArr: string[] = [];
  private mayPress!: PartData['mayPress'];
  private collectionWechseln = false;

  constructor(component: string) {
    super();
    this.m_comBase = this.addChild(UiPackage.create('Resource', component) as UiComponent);
    this.initUi();
  }

  protected initUi(): void {
    this.onTap('Btn_player', this.ShowPlayerInfo);
    this.onTap('Btn_protect', this.ProtectionCall);
    for (const name of SEND_BUTTONS) this.onTap(name, () => this.Attack(Order.SEND));
    this.onTap('Btn_Ambush', () => this.Attack(Order.AMBUSH));
    this.onTap('Btn_occupy', () => this.Attack(Order.OCCUPY));
    this.onTap('btn_set', () => this.collectingMarch && setAutoPick(this.collectingMarch));
    const drops = this.child<UiList>('lit');
    if (drops) drops.itemRenderer = (index: number, slot: UiComponent) => this.ShowDropItem(index, slot);
  }

  // Access to child components that only some bodies have

  protected child<T extends UiObject>(name: string): T | null {
    return this.m_comBase.findChild(name) as T | null;
  }

  get sendButton(): UiObject | null {
    return SEND_BUTTONS.map((name) => this.child(name)).find((button) => button?.effectivelyVisible) ?? null;
  }

  private onTap(name: string, method: () => void): void {
    this.child(name)?.onClick(this, () => {
      if (this.mayPress()) method.call(this);
    });
  }

  protected write(name: string, text: string | number): void {
    const child = this.child(name);
    if (child) child.text = String(text);
  }

  protected see(name: string, isSeen: boolean): void {
    const child = this.child(name);
    if (child) child.visible = isSeen;
  }

  protected setButton(name: string, title: TextId | null, enabled = true): void {
    const button = this.child<UiButton>(name);
    if (!button) return;
    button.enabled = enabled;
    if (title) button.title = TemplateReader.getLanguageById(title);
  }

  /** Shows a warning at the bottom, or removes it. */
  protected setWarning(text: TextId = 0, ...values: unknown[]): void {
    this.write('Text_Caveat', text ? TemplateReader.getLanguageById2(text, ...values) : '');
  }

  // Technology that the element requires

  protected get isOpen(): boolean {
    return ResouMapData.IsTechUnlocked(this.hlTMData?.tid ?? 0);
  }

  private get tech() {
    return TemplateReader.getTemplateById(TemplateReader.TECH_PROGRESS, this.hlTMData?.tid ?? 0);
  }

  private get techName(): string {
    return TemplateReader.getTemplateById(TemplateReader.TECH_TREE, this.tech?.parent ?? 0)?.name ?? '';
  }

  /** Level of the building that unlocks the technology. */
  private get techBuildLevel(): number {
    const needs = TechLogic.getTechUnlockNeed(TechLogic.getRoodID(this.tech?.parent ?? 0));
    return Math.max(0, ...needs.map((need) => ('buildID' in need ? need.buildLevel : 0)));
  }

  protected warnAboutTech(text: TextId = NEEDS_TECH_TEXT): void {
    this.setWarning(text, this.techName, this.tech?.lv);
  }

  // Showing the details of the cell

  showPart({ hlTMData, detailsData, collectingMarch, mayPress }: PartData): void {
    this.hlTMData = hlTMData;
    this.detailsData = detailsData;
    this.collectingMarch = collectingMarch;
    this.mayPress = mayPress;
    const { pos, gainDirection, gainProp, gainNum } = detailsData;
    const march = collectingMarch;
    this.write(
      'text_GroundNum',
      gainDirection ? `${TemplateReader.getPropertyToName(gainProp)}${gainNum >= 0 ? '+' : ''}${gainNum / 100}%` : '',
    );
    this.m_comBase.setPage('c_play', !march ? 0 : !march.IsMy() ? 1 : march.IsProtectiveTime() ? 3 : 2);
    this.write('Text_power', ResouMapData.getResAreaCodeByXY(pos.x, pos.y));
    this.write('Text_LegionName', march?.playerName || TemplateReader.getLanguageById(Text.NOBODY));
    if (march?.IsMy()) {
      this.TeamTypeUp();
      timer.loop(400, this, this.TeamTypeUp);
    }
    this.showPlot();
    this.TeamRouteUpData();
    timer.frameLoop(1, this, this.TeamRouteUpData);
    this.reeUpData();
  }

  private showPlot(): void {
    const { x, y } = this.detailsData.pos;
    const ownServer = CrossServerLogic.inst.getOwnServiceID();
    const holder = ResouMapData.getOccupiedServiceIDByXY(x, y);
    const canTake = ResouMapData.IsCanOccupiedByXY(x, y);
    const isPlot = FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_OCCUPIED) && !ResouMapData.TiledResInt?.MapType;
    this.m_comBase.setPage('c_type', isPlot && (holder === ownServer || canTake));
    const flag = this.child<UiLoader>('lod_country');
    if (flag) flag.url = holder ? `ui://Common/icon_country${ResouMapData.getAreaIdByServiceID(holder)}` : '';
    this.write('text_counrty', holder ? `S${holder}` : '');
    const isHeld = holder === ownServer;
    this.setButton('Btn_occupy', isHeld ? GIVE_UP_TEXT : OCCUPY_TEXT, isHeld ? ResouMapData.mayGiveUp(x, y) : canTake);
    const button = this.child('Btn_occupy');
    if (button) button.data = !isHeld;
    this.see('lbl_res', !isHeld);
  }

  /** Shows how many flags the player has, and how many he needs to take the plot. */
  reeUpData(): void {
    const flag = GameDataConfig.RESOURCE_ID_ARRAY_FLAG;
    this.showCost('lbl_res', flag, BagData.inst.getItemNum(flag), numberSetting(Setting.FLAGS_PER_PLOT));
  }

  protected showCost(name: string, item: number, owned: number, need: number): void {
    const label = this.child<UiComponent>(name);
    if (!label) return;
    label.text = ComFunConfig.frameAbridgeColorCurrAndNeed(owned, need);
    ComSlot.setComSlot(label.findChild('icon') as UiComponent, `${GameDataConfig.COST_TYPE_ITEM}:${item}:-1`);
  }

  /**
   * Shows the items that the element drops. `dropsOf`: id of a game feature (`FunctionManageIdx`), if the items that
   * running activities drop in this feature are shown too; otherwise 0.
   */
  protected showDrops(dropsOf = 0): void {
    this.ShowDropArr = splitList(this.detailsData.dropItem);
    this.ShowActDropArr = dropsOf ? activityDrops(dropsOf) : [];
    const list = this.child<UiList>('lit');
    if (list) list.numItems = this.ShowActDropArr.length + this.ShowDropArr.length;
  }

  protected ShowDropItem(index: number, slot: UiComponent): void {
    const { length } = this.ShowActDropArr;
    if (index < length) {
      ComSlot.setComSlot(slot, this.ShowActDropArr[index], false).showCTime(true).showTopTen(false);
      return;
    }
    const { elementType, npcLv } = this.detailsData;
    const isHunted = HUNTED_TYPES.includes(elementType);
    const isFirst = !isHunted && npcLv > 0 && CharData.huntWildLv + 1 <= npcLv;
    const entry = this.ShowDropArr[index - length];
    const isCounted = isHunted || isFirst || entry.split(':')[1] === COUNTED_ITEM;
    ComSlot.setComSlot(slot, entry, isCounted).showCTime(false).showTopTen(isFirst);
  }

  /** Shows how long the player's own march is still protected. */
  TeamTypeUp(): void {
    const march = this.collectingMarch;
    if (!march?.IsMy()) {
      timer.clear(this, this.TeamTypeUp);
      return;
    }
    const isSafe = march.IsProtectiveTime();
    this.setButton('Btn_protect', isSafe ? END_PROTECTION_TEXT : PROTECT_TEXT);
    this.write('Text_protect', isSafe ? ComFunConfig.frameTime(march.protectiveTime - CharData.time) : '');
    this.m_comBase.setPage('c_play', isSafe ? 3 : 2);
  }

  /** Previews the route of the selected team and shows how long it takes. */
  TeamRouteUpData(): void {
    const { pisPos, pos } = this.detailsData;
    const ownMarch = this.collectingMarch?.IsMy() ? this.collectingMarch : null;
    if (ownMarch)
      GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA3, [true, ownMarch.heroUIdsStr, pisPos]);
    else GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA2, [true, pisPos, false]);
    const team = ownMarch ? ownMarch.groupUid || ownMarch.heroUIdsStr : ResouMapData.CurrTeamUid;
    this.m_comBase.setPage('c_select', team ? 1 : 0);
    if (!team || RMapFieldInfoPartBase.CurrSelectTeamUid === team || !ResouMapData.TiledResInt) return;
    RMapFieldInfoPartBase.CurrSelectTeamUid = team;
    const march =
      typeof team === 'number' ? ResouMapData.getMarchingDataByGroupUid(team) : ResouMapData.getMarchingDataByUid(team);
    const from = march && !ownMarch ? march.CurrPos : ResouMapData.CanStartBirthPoint()?.pixelPoint;
    const length = from ? routeLength(from, pisPos) : 0;
    const speed = ResouMapData.getTeamSpeed(team, pos.x, pos.y);
    this.write('Text_machingtime', ComFunConfig.frameTime(length && speed ? (length + speed) / speed : 0));
  }

  // Progress of the gathering march

  protected watchGathering(): void {
    this.collectionTimeUpData();
    timer.loop(50, this, this.collectionTimeUpData);
    if (this.collectingMarch?.IsMy() && !this.m_comBase.findTransition('mc_turns')?.playing)
      this.collectionAniWechseln();
  }

  collectionTimeUpData(): void {
    const { remainderResource } = this.detailsData;
    const march = this.collectingMarch;
    if (!march) {
      this.write('Text_SurplusNum', ComFunConfig.frameValue(remainderResource));
      return;
    }
    const now = CharData.time;
    const end = march.estimateTime;
    if (end <= now || march.status !== MarchStatus.COLLECTS) {
      this.closeInterface();
      return;
    }
    const bar = this.child<UiProgressBar>('Bar_Get');
    if (bar) {
      bar.max = end - march.changeTime;
      bar.value = now - march.changeTime;
    }
    const gathered = Math.floor((now - march.changeTime) * march.collectionSpeed);
    const total = Math.min(
      Math.round((end - march.changeTime) * march.collectionSpeed),
      remainderResource,
      this.hlTMData?.data.includes(`:${GameDataConfig.RESOURCE_ID_FOOD}:`) ? ResouMapData.foodLeft() : Infinity,
    );
    const label = TemplateReader.getLanguageById(this.collectionWechseln ? GATHERED_TEXT : TIME_LEFT_TEXT);
    const value = this.collectionWechseln
      ? INDIVISIBLE_TYPES.includes(this.hlTMData?.type ?? 0)
        ? '0/1'
        : `${gathered}/${total}`
      : ComFunConfig.frameTime(Math.max(0, Math.floor(march.estimateTime - now)));
    this.write('Text_Get', `${label}: ${value}`);
    this.write('Text_SurplusNum', ComFunConfig.frameValue(Math.max(0, remainderResource - gathered)));
  }

  private collectionAniWechseln(): void {
    this.collectionWechseln = !this.collectionWechseln;
    this.collectionTimeUpData();
    if (!this.isHidden) this.m_comBase.findTransition('mc_turns')?.play(Callback.of(this, this.collectionAniWechseln));
  }

  /** Whether the window has been closed, for example during the animation. */
  protected get isHidden(): boolean {
    return !this.visible || !timer.isPending(this, this.collectionTimeUpData);
  }

  // Sending orders

  Attack(order: Order): void {
    if (order === Order.OCCUPY && !this.child('Btn_occupy')?.data) {
      askToGiveUp([this.detailsData.pos], () => this.closeInterface());
      return;
    }
    if (this.leadToRequirement(order)) return;
    if (order === Order.AMBUSH && CrossServerLogic.inst.IsCrossTruce()) {
      prompt(TRUCE_TEXT);
      return;
    }
    const march = this.collectingMarch;
    if (order === Order.OCCUPY) {
      const { COST_TYPE_ITEM, RESOURCE_ID_ARRAY_FLAG } = GameDataConfig;
      const cost = `${COST_TYPE_ITEM}:${RESOURCE_ID_ARRAY_FLAG}:${numberSetting(Setting.FLAGS_PER_PLOT)}`;
      if (!payOrSource(cost)) return;
      this.sendTeam(order);
    } else if (march?.IsMy()) {
      ResouMapLogic.sendTreasureRecallMarch(march.heroUIdsStr);
    } else if (
      order === Order.AMBUSH &&
      !SysGameConfig.GUIDE_ONGOING &&
      !GameLocalStorage.getItem(ResouMapData.RMAP_ONE_AMBUSH)
    ) {
      GameLocalStorage.setItem(ResouMapData.RMAP_ONE_AMBUSH, EXPLANATION_SHOWN);
      openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
        LgID: ABOUT_AMBUSH_TEXT,
        titleLgID: AMBUSH_TEXT,
        handler: Callback.of(null, () => this.sendTeam(order)),
      });
    } else {
      this.sendTeam(order);
    }
    this.closeInterface();
    guideDone();
  }

  private sendTeam(order: Order): void {
    const { pos, resourceId } = this.detailsData;
    ResouMapLogic.MarchingTeamMove(
      new TeamMoveData({
        aimsX: pos.x,
        aimsY: pos.y,
        isPrompt: false,
        status: order,
        collectOrHuntType: order === Order.OCCUPY ? OCCUPY_PLOT_ORDER : GO_ORDER,
        seen: { resourceId: elementAt(pos) || resourceId, heroIdsStr: this.collectingMarch?.heroUIdsStr ?? '' },
      }),
    );
  }

  /**
   * Whether the player must first defeat a weaker monster or research a technology. If so, shows him that monster or
   * technology.
   */
  private leadToRequirement(order: Order): boolean {
    const row = this.hlTMData;
    if (!row || ResouMapData.TiledResInt?.MapType) return false;
    const nextLevel = CharData.huntWildLv + 1;
    if (row.type === ElementType.MONSTER && row.lv > nextLevel) {
      if (order === Order.OCCUPY) prompt(Text.WEAKER_MONSTERS_FIRST);
      else ResouMapLogic.sendExploreQinHuangTreasure(ElementType.MONSTER, nextLevel, 1);
      return true;
    }
    if (this.isOpen) return false;
    if (order === Order.OCCUPY) {
      prompt(NEEDS_BUILDING_TEXT, this.techBuildLevel, this.techName);
      return false;
    }
    if (this.collectingMarch) return false;
    ResouMapData.JumpTechUnlocked(row.tid);
    return true;
  }

  private ProtectionCall(): void {
    if (this.collectingMarch) changeProtection(this.collectingMarch);
  }

  private ShowPlayerInfo(): void {
    if (this.collectingMarch)
      openPanel(PanelManageIdx.RMAP_MATCHING_INFO, { heroUIdsStr: this.collectingMarch.heroUIdsStr });
    this.closeInterface();
  }

  override closeInterface(): void {
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.RMAP_FIELD_INFO);
  }

  override onHide(): void {
    super.onHide();
    this.m_comBase.findTransition('mc_turns')?.stop(true, false);
  }

  // Rules about the march on the cell, which several bodies of the window use

  /**
   * If a march of another player is on the cell, sets the button and the warning. They depend on whether that player is
   * an ally, is protected, or can be attacked.
   */
  protected showOtherMarch(main: string, ally: TextId, fight: TextId): void {
    const march = this.collectingMarch;
    if (!march || march.IsMy()) return;
    const isFree = !march.IsSameLegion() && !march.IsProtectiveTime();
    this.setButton(main, ATTACK_TEXT, isFree);
    if (isFree && !this.isOpen) this.warnAboutTech();
    else this.setWarning(march.IsSameLegion() ? ally : march.IsProtectiveTime() ? Text.MARCH_PROTECTED : fight);
  }

  /** Whether the march on the cell belongs to a troop group that is dispatched automatically. */
  protected get isAutomatic(): boolean {
    const group = PlayerGroupsData.inst.getGroupsByUID(this.collectingMarch?.groupUid ?? 0);
    return group?.autoInfo.autoState === AutoState.RMAP;
  }
}

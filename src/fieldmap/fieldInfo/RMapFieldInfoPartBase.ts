import { AutoState } from '../../citywar/AutoState';
import { PlayerGroupsData } from '../../citywar/PlayerGroupsData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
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
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { askToGiveUp } from '../plots/giveUpPlots';
import { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ElementType, HUNTED_TYPES, MarchStatus, Errand } from '../rules';
import { marchOfTeam, routeLength } from '../marches/travel';
import { activityDrops } from './activityDrops';
import { type PartData } from './details';
import { changeProtection, setAutoPick } from '../windows/marchCommands';
import { orderTeam } from './orderTeam';
import { technologyFor } from './technologyFor';

// What all bodies of `RMapFieldInfo` have in common. The body is the part of that window that depends on what is on the
// cell, for example a resource or a monster.
//
// The window calls `showPart` whenever it has received new details of the cell. This shows the march on the cell, the
// plot (the cell itself, which a server can hold) and the way there. Each body then adds what only its element has. The
// player's buttons end in `Attack`, which gives an order to the selected team (`orderTeam`).

/** Argument of `setButton`: the title of the button does not change. */
export const SAME_TITLE = null;

/** Buttons that send a team. Only one of them is visible at a time. */
const SEND_BUTTONS = ['Btn_Attack', 'Btn_collect', 'Btn_recall', 'Btn_hunter', 'Btn_dispath'];
const ATTACK_TEXT = Text.FIELD_ATTACK;
const PROTECTION_REFRESH_MS = 400;
/** Id of the item whose amount the list of drops always shows. The amounts of most other items are hidden. */
const COUNTED_ITEM = '10036';
/** Types of elements that a march takes as a whole. Their progress is shown as "0/1" instead of an amount. */
const INDIVISIBLE_TYPES: readonly number[] = [ElementType.WAR_CHEST, ElementType.WAR_GRAIL, ElementType.RUIN];
const NEEDS_TECH_TEXT = 800042;
const PROTECT_TEXT = Text.MARCH_PROTECT;
const END_PROTECTION_TEXT = Text.MARCH_PROTECTION_END;
const OCCUPY_TEXT = 802108;
const GIVE_UP_TEXT = 802109;
const GATHERED_TEXT = 800146;
const TIME_LEFT_TEXT = 800147;
/** Pages of the controller `c_play`: whose march is on the cell. */
enum Occupant {
  NONE,
  OTHER_PLAYER,
  PLAYER,
  PROTECTED_PLAYER,
}

function occupantOf(march: MarchingClass | null): Occupant {
  if (!march) return Occupant.NONE;
  if (!march.IsMy()) return Occupant.OTHER_PLAYER;
  return march.IsProtectiveTime() ? Occupant.PROTECTED_PLAYER : Occupant.PLAYER;
}

const timeLeftText = (seconds: number): string =>
  `${TemplateReader.getLanguageById(TIME_LEFT_TEXT)}: ${ComFunConfig.frameTime(Math.max(0, Math.floor(seconds)))}`;

/** How the ground changes an attribute of the teams on it, for example "Attack+5%"; empty if it does not. */
function groundEffectText({ gainDirection, gainProp, gainNum }: PartData['detailsData']): string {
  if (gainDirection === 0) return '';
  // `gainNum` is in hundredths of a percent. A negative number has its own sign.
  const sign = gainNum >= 0 ? '+' : '';
  return `${TemplateReader.getPropertyToName(gainProp)}${sign}${gainNum / 100}%`;
}

export class RMapFieldInfoPartBase extends ComponentBasis {
  /** The team whose route to the cell was last computed. */
  static CurrSelectTeamUid: number | string = 0;
  /** Table row of the element on the cell. */
  protected hlTMData!: PartData['hlTMData'];
  /** What the server has sent about the cell. */
  protected detailsData!: PartData['detailsData'];
  /** The march on the cell, even if it does not gather; null for none. */
  protected collectingMarch: PartData['collectingMarch'] = null;
  /** Items that the element drops, and those that running activities add. */
  protected ShowDropArr: string[] = [];
  protected ShowActDropArr: string[] = [];
  private mayPress!: PartData['mayPress'];
  /** Whether the player's server holds the plot. The button for the plot then gives it up instead of taking it. */
  private isOwnPlot = false;
  /** Whether the body has the button for the plot: the player can take it or give it up. */
  protected hasPlotButton = false;
  /** Whether the gathering march shows its amount at the moment. Otherwise it shows the remaining time. */
  private collectionWechseln = false;

  constructor(component: string) {
    super();
    this.m_comBase = this.addChild(UiPackage.create('Resource', component) as UiComponent);
    this.initUi();
  }

  /** Connects the buttons. Most bodies have only some of them. */
  protected initUi(): void {
    this.onTap('Btn_player', this.ShowPlayerInfo);
    this.onTap('Btn_protect', this.ProtectionCall);
    for (const name of SEND_BUTTONS) this.onTap(name, () => this.Attack(Errand.GO));
    this.onTap('Btn_Ambush', () => this.Attack(Errand.AMBUSH));
    this.onTap('Btn_occupy', () => this.Attack(Errand.OCCUPY));
    this.onTap('btn_set', () => this.collectingMarch && setAutoPick(this.collectingMarch));
    const drops = this.child<UiList>('lit');
    if (drops) drops.itemRenderer = (index: number, slot: UiComponent) => this.ShowDropItem(index, slot);
  }

  // Access to child components that only some bodies have

  protected child<T extends UiObject>(name: string): T | null {
    return this.m_comBase.findChild(name) as T | null;
  }

  /** The visible button that sends a team. */
  get sendButton(): UiObject | null {
    return SEND_BUTTONS.map((name) => this.child(name)).find((button) => button?.effectivelyVisible) ?? null;
  }

  private onTap(name: string, method: () => void): void {
    this.child(name)?.onClick(this, () => {
      if (this.mayPress()) method.call(this);
    });
  }

  protected setText(name: string, text: string | number): void {
    const child = this.child(name);
    if (child) child.text = String(text);
  }

  protected setVisible(name: string, isSeen: boolean): void {
    const child = this.child(name);
    if (child) child.visible = isSeen;
  }

  /** Enables or disables a button. `title`: its new title, or `SAME_TITLE`. */
  protected setButton(name: string, title: TextId | null, enabled = true): void {
    const button = this.child<UiButton>(name);
    if (!button) return;
    button.enabled = enabled;
    if (title) button.title = TemplateReader.getLanguageById(title);
  }

  /** Shows a warning at the bottom, or removes it. */
  protected setWarning(text: TextId = 0, ...values: unknown[]): void {
    this.setText('Text_Caveat', text ? TemplateReader.getLanguageById2(text, ...values) : '');
  }

  // Technology that the element requires

  protected get hasRequiredTechnology(): boolean {
    return ResouMapData.IsTechUnlocked(this.hlTMData?.tid ?? 0);
  }

  protected warnOfMissingTechnology(text: TextId = NEEDS_TECH_TEXT): void {
    const technology = technologyFor(this.hlTMData);
    this.setWarning(text, technology.name, technology.level);
  }

  // Showing the details of the cell

  /** Shows what all bodies show: the ground's effect on teams, the march on the cell, the plot, and the way there. */
  showPart({ hlTMData, detailsData, collectingMarch, mayPress }: PartData): void {
    this.hlTMData = hlTMData;
    this.detailsData = detailsData;
    this.collectingMarch = collectingMarch;
    this.mayPress = mayPress;
    const { x, y } = detailsData.pos;
    this.setText('text_GroundNum', groundEffectText(detailsData));
    this.m_comBase.setPage('c_play', occupantOf(collectingMarch));
    const influenceOfPlot = ResouMapData.getResAreaCodeByXY(x, y);
    this.setText('Text_power', influenceOfPlot);
    this.setText('Text_LegionName', collectingMarch?.playerName || TemplateReader.getLanguageById(Text.NOBODY));
    if (collectingMarch?.IsMy()) {
      this.TeamTypeUp();
      timer.loop(PROTECTION_REFRESH_MS, this, this.TeamTypeUp);
    }
    this.showPlot();
    // Previews the route of the selected team, which the player can change at any time.
    this.TeamRouteUpData();
    timer.frameLoop(1, this, this.TeamRouteUpData);
    // Shows what an order costs: flags or stamina.
    this.reeUpData();
    // Removes the previous warning. The body may show another one.
    this.setWarning();
  }

  /** Shows which server holds the plot, and whether the player can take it or give it up. */
  private showPlot(): void {
    const { x, y } = this.detailsData.pos;
    const holder = ResouMapData.getOccupiedServiceIDByXY(x, y);
    const isOwnPlot = holder === CrossServerLogic.inst.getOwnServiceID();
    const canTake = ResouMapData.IsCanOccupiedByXY(x, y);
    const isKingWar = !!ResouMapData.TiledResInt?.MapType;
    const hasPlots = FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_OCCUPIED) && !isKingWar;
    this.hasPlotButton = hasPlots && (isOwnPlot || canTake);
    this.m_comBase.setPage('c_type', this.hasPlotButton);
    const flag = this.child<UiLoader>('lod_country');
    if (flag) flag.url = holder ? `ui://Common/icon_country${ResouMapData.getAreaIdByServiceID(holder)}` : '';
    this.setText('text_counrty', holder ? `S${holder}` : '');
    this.isOwnPlot = isOwnPlot;
    if (isOwnPlot) this.setButton('Btn_occupy', GIVE_UP_TEXT, ResouMapData.mayGiveUp(x, y));
    else this.setButton('Btn_occupy', OCCUPY_TEXT, canTake);
    const costsFlags = !isOwnPlot;
    this.setVisible('lbl_res', costsFlags);
  }

  /** Shows how many flags the player has, and how many he needs to take the plot. */
  reeUpData(): void {
    const flag = GameDataConfig.RESOURCE_ID_ARRAY_FLAG;
    this.showCost('lbl_res', flag, BagData.inst.getItemNum(flag), numberSetting(Setting.FLAGS_PER_PLOT));
  }

  /** Shows an item, how many the player has, and how many he needs. */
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

  /** Draws an item that the element drops. The items of activities come first and are marked as limited in time. */
  protected ShowDropItem(index: number, slot: UiComponent): void {
    const { length: activityItems } = this.ShowActDropArr;
    const isOfActivity = index < activityItems;
    if (isOfActivity) ComSlot.setComSlot(slot, this.ShowActDropArr[index], false).showCTime(true).showTopTen(false);
    else this.showUsualDrop(this.ShowDropArr[index - activityItems], slot);
  }

  /** Draws an item that does not come from an activity. `entry`: "type:id:amount". */
  private showUsualDrop(entry: string, slot: UiComponent): void {
    const { elementType, npcLv: level } = this.detailsData;
    const isHunted = HUNTED_TYPES.includes(elementType);
    // The first victory over a level of ordinary monsters gives special rewards, which are marked (`showTopTen`).
    const isFirstVictory = !isHunted && level > CharData.huntWildLv;
    const [, itemId] = entry.split(':');
    const showsAmount = isHunted || isFirstVictory || itemId === COUNTED_ITEM;
    ComSlot.setComSlot(slot, entry, showsAmount).showCTime(false).showTopTen(isFirstVictory);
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
    this.setText('Text_protect', isSafe ? ComFunConfig.frameTime(march.protectiveTime - CharData.time) : '');
    this.m_comBase.setPage('c_play', isSafe ? Occupant.PROTECTED_PLAYER : Occupant.PLAYER);
  }

  /**
   * Called in each frame: previews the route of the player's march on the cell, otherwise of the selected team. Shows how
   * long this team needs.
   */
  TeamRouteUpData(): void {
    const { pisPos: target, pos } = this.detailsData;
    const ownMarch = this.collectingMarch?.IsMy() ? this.collectingMarch : null;
    const isOn = true;
    const isDragged = false;
    if (ownMarch)
      GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA3, [isOn, ownMarch.heroUIdsStr, target]);
    else GameEventManager.event(GameEventType.RMAP_SIMULATION_ROUTE_UPDATA2, [isOn, target, isDragged]);
    const team = ownMarch ? ownMarch.groupUid || ownMarch.heroUIdsStr : ResouMapData.CurrTeamUid;
    this.m_comBase.setPage('c_select', !!team);

    const isTimeShown = team === RMapFieldInfoPartBase.CurrSelectTeamUid;
    if (!team || isTimeShown || !ResouMapData.TiledResInt) return;
    RMapFieldInfoPartBase.CurrSelectTeamUid = team;
    // The way begins at the march of the team. A team without a march departs from the start area. For a march that is
    // already on the cell, the time for this whole way is shown too.
    const march = ownMarch ? null : marchOfTeam(team);
    const from = march ? march.CurrPos : ResouMapData.CanStartBirthPoint()?.pixelPoint;
    const length = from ? routeLength(from, target) : 0;
    const speed = ResouMapData.getTeamSpeed(team, pos.x, pos.y);
    // The time is one second longer, because the text leaves out fractions of a second.
    const seconds = length && speed ? (length + speed) / speed : 0;
    this.setText('Text_machingtime', ComFunConfig.frameTime(seconds));
  }

  // Progress of the gathering march

  /** Shows how far the march on the cell has come, and updates this while the window is open. */
  protected showGatheringProgress(): void {
    this.collectionTimeUpData();
    timer.loop(50, this, this.collectionTimeUpData);
    if (this.collectingMarch?.IsMy() && !this.m_comBase.findTransition('mc_turns')?.playing)
      this.collectionAniWechseln();
  }

  /** Shows how far the march on the cell has come with gathering. Closes the window when the march has finished. */
  collectionTimeUpData(): void {
    const { remainderResource } = this.detailsData;
    const march = this.collectingMarch;
    if (!march) {
      this.setText('Text_SurplusNum', ComFunConfig.frameValue(remainderResource));
      return;
    }
    const now = CharData.time;
    const hasFinished = march.estimateTime <= now || march.status !== MarchStatus.COLLECTS;
    if (hasFinished) this.closeInterface();
    else this.showProgress(march, now);
  }

  /** Shows the progress of a gathering march, and how much is left on the cell. `now`: server time in seconds. */
  private showProgress(march: MarchingClass, now: number): void {
    const { remainderResource } = this.detailsData;
    const { changeTime: start, estimateTime: end } = march;
    const bar = this.child<UiProgressBar>('Bar_Get');
    if (bar) {
      bar.max = end - start;
      bar.value = now - start;
    }
    const gathered = Math.floor((now - start) * march.collectionSpeed);
    // The text shows by turns what the march has gathered and how long it still gathers.
    const showsAmount = this.collectionWechseln;
    this.setText('Text_Get', showsAmount ? this.amountText(march, gathered) : timeLeftText(end - now));
    this.setText('Text_SurplusNum', ComFunConfig.frameValue(Math.max(0, remainderResource - gathered)));
  }

  /** How much the march has gathered, and how much it will have at the end. */
  private amountText(march: MarchingClass, gathered: number): string {
    const label = TemplateReader.getLanguageById(GATHERED_TEXT);
    const element = this.hlTMData;
    if (INDIVISIBLE_TYPES.includes(element?.type ?? 0)) return `${label}: 0/1`;
    const seconds = march.estimateTime - march.changeTime;
    const gatheredAtEnd = Math.round(seconds * march.collectionSpeed);
    const total = Math.min(gatheredAtEnd, this.detailsData.remainderResource, this.gatheringLimit);
    return `${label}: ${gathered}/${total}`;
  }

  /** How much of the resource the player may still gather. Only food is limited. */
  private get gatheringLimit(): number {
    // The column `data` contains the id of the item between colons.
    const isFood = this.hlTMData?.data.includes(`:${GameDataConfig.RESOURCE_ID_FOOD}:`);
    return isFood ? ResouMapData.foodLeft() : Infinity;
  }

  /** Changes between the gathered amount and the remaining time, again and again while the window is open. */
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

  /** Called when the player presses a button that sends a team, takes the plot, or gives it up. */
  Attack(errand: Errand): void {
    if (errand === Errand.OCCUPY && this.isOwnPlot) {
      askToGiveUp([this.detailsData.pos], () => this.closeInterface());
      return;
    }
    const isGiven = orderTeam(errand, this.hlTMData, this.detailsData, this.collectingMarch);
    if (!isGiven) return;
    this.closeInterface();
    guideDone();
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
   * If a march of another player is on the cell, a button attacks it. The button is disabled if that player is an ally or
   * protected. A warning says what will happen, or why the player cannot attack.
   */
  protected setAttackButton(buttonName: string, allyText: TextId, fightText: TextId): void {
    const march = this.collectingMarch;
    if (!march || march.IsMy()) return;
    const canAttack = !march.IsSameLegion() && !march.IsProtectiveTime();
    this.setButton(buttonName, ATTACK_TEXT, canAttack);
    if (canAttack && !this.hasRequiredTechnology) this.warnOfMissingTechnology();
    else if (march.IsSameLegion()) this.setWarning(allyText);
    else this.setWarning(canAttack ? fightText : Text.MARCH_PROTECTED);
  }

  /** Whether the march on the cell belongs to a troop group that is dispatched automatically. */
  protected get isAutomatic(): boolean {
    const group = PlayerGroupsData.inst.getGroupsByUID(this.collectingMarch?.groupUid ?? 0);
    return group?.autoInfo.autoState === AutoState.RMAP;
  }
}

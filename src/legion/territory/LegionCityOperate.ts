import { CityWarLogic } from '../../citywar/CityWarLogic';
import { isForDefenders } from '../../citywar/war/joining';
import { showStrengths } from '../../citywar/war/strengths';
import { type CityWarInfoData, ArmyListKind } from '../../citywar/war/warRecords';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { text } from '../../core/languageText';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { stage } from '../../engine/Stage';
import { clamp } from '../../engine/clamp';
import { BagData } from '../../items/BagData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { type CityCellData, CrusadePlan } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CAPITAL, CityState, DECLARED_FROM } from '../../worldmap/cityRules';
import { goToCity } from '../../worldmap/goToCity';
import { showCrusadeRewards } from '../crusade/crusadeRewards';
import { LegionData } from '../LegionData';
import { castlePicture, formatLegionName, LegionNameForm } from '../legionNames';
import * as act from './cityActions';
import type { LegionCityOperateData } from './territoryRecords';

const FREE_TEXT = 601277;
const HELD_BY_TEXT = 601276;
const OWN_TEXT = 601288;
const WITHIN_REACH_TEXT = 601289;
const OUT_OF_REACH_TEXT = 601290;
const RALLIED_TEXT = 601931;
const GIVE_UP_TEXT = 105254;
const NEXT_DECLARATION_TEXT = 601013;
const OWN_CITY_TEXT = 601010;
const OF_THIS_KIND_TEXT = 601012;
const NO_ROAD_TEXT = 601009;
const ATTACK_IN_TEXT = 601296;
const PROTECTED_FOR_TEXT = 601291;
const CRUSADE_IN_TEXT = 601797;
const LEVEL_TEXT = 105009;
const MAY_NOT_LEAD_TEXT = 601821;
const EDGE_PIXELS = 25;
const TOP_PIXELS = 90;
const BOTTOM_PIXELS = 120;

const UPDATE_EVENTS = [
  E.CITY_UPDATE,
  E.CITY_UPDATE_ALL,
  E.LEGION_UPDATE,
  E.LEGION_BARRACKS_UPDATE,
  E.LEGION_TF_UPDATE,
] as const;

/** What the legion can do with the city. The UI controller "cOperate" shows the buttons for it. */
enum Operation {
  DECLARE,
  ATTACK,
  OWN,
  ONLY_TROOPS,
}

/** Pages of the controller "c_state" for an ordinary city. */
enum CityPage {
  PEACE,
  BATTLE,
  /** Time until the protection ends or a declared war begins. */
  COUNTDOWN,
}

/** Pages of the controller "c_state" for a city that can be taken in crusades only (wars at a booked hour). */
enum CrusadePage {
  CAN_PLAN,
  PLANNED,
  BATTLE,
  BATTLE_TIME_OVER,
  OTHER_LEGION,
  ENDED,
  LEGION_LEVEL_TOO_LOW,
  HOURS_TAKEN,
  NONE_LEFT_TODAY,
}

/**
 * A city of the territory map, with the actions that the legion can take there (`cityActions.ts`). The window has two
 * parts, of which one is visible: one for ordinary cities (`fillCity`, and every second `updateCityTime`), and one for
 * cities that can be taken in crusades (planned attacks) only (`fillCrusade`, `updateCrusadeTime`). During a battle,
 * both also show the strengths of the two sides, when they have arrived (`showArmies`).
 */
export class LegionCityOperate extends QF_Window<'Legion/LegionCitywindow'> {
  private record!: LegionCityOperateData;
  /** Strength of both sides in the current battle; null in peace and until the server has sent it. */
  private m_msgCityWarArmy: CityWarInfoData['data'] | null = null;
  /** Whether the strengths of the current battle have been requested. */
  private hasRequestedArmies = false;

  constructor() {
    super('Legion/LegionCitywindow', { maskAlpha: 0 });
    const { cityView, crusadeView } = this;
    const close = () => this.closeInterface();
    const actions = [
      ['btn_declare_war', act.declareWar],
      ['btn_converge', act.rally],
      ['btn_dispatch', act.sendArmies],
      ['btn_give_up', act.giveUp],
      ['btn_set', act.makeMainCity],
      ['btn_city_lv', act.lowerLevel],
    ] as const;
    for (const [name, action] of actions) cityView.getChild(name).onClick(this, () => action(this.city, close));
    cityView.getChild('btn_close').onClick(this, close);
    act.showDemotionItem(cityView.getChild('lbl_cost'));
    crusadeView.getChild('btn_dispatch').onClick(this, () => act.sendArmies(this.city, close));
    crusadeView.getChild('btn_declare_war').onClick(this, this.planCrusade);
    const goToThisCity = () => goToCity(this.record.cityID);
    cityView.getChild('btn_go').onClick(this, goToThisCity);
    crusadeView.getChild('btn_go').onClick(this, goToThisCity);
    cityView.getChild('btn_see').onClick(this, this.openArmies);
    crusadeView.getChild('btn_see').onClick(this, this.openArmies);
  }

  /** Shows a city of the map with its owner, its state and what the player can do there. */
  override onDisplay(record: LegionCityOperateData): boolean {
    this.record = record;
    if (!this.city) return false;
    super.onDisplay(record);
    this.m_msgCityWarArmy = null;
    this.hasRequestedArmies = false;
    this.update();

    for (const event of UPDATE_EVENTS) GameEventManager.on(event, this, this.update);
    GameEventManager.on(E.CITY_WAR_ARMY_INFO, this, this.showArmies);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Places the window beside the city, on the side with more room. */
  override resize(): void {
    super.resize();
    const cityOnMap = this.record?.comCity;
    if (!cityOnMap || cityOnMap.isDisposed) return;
    const { view } = this;
    const scale = view.scaleX;
    const width = view.width * scale;
    const height = view.height * scale;
    const cityLeft = cityOnMap.localToStage(0, 0);
    const cityRight = cityOnMap.localToStage(cityOnMap.width, 0);
    const isCityLeft = cityLeft.x < stage.width / 2;
    const x = isCityLeft ? cityRight.x + EDGE_PIXELS : cityLeft.x - EDGE_PIXELS - width;
    const lowestY = stage.height - BOTTOM_PIXELS * scale - height;
    const y = clamp(cityLeft.y - height / 3, TOP_PIXELS * scale, lowestY);
    view.setPage('cDir', isCityLeft);
    // The window's position is that of its centre, so half of its size is added.
    view.setXY(clamp(x, 0, stage.width - width) + width / 2, y + height / 2);
  }

  /** Draws the city again after each change. Cities for crusades have another layout than ordinary ones. */
  private update(): void {
    // Requests the strengths once for each battle, which may also begin while the window is open.
    const isFoughtFor = this.city.m_nState >= CityState.FOUGHT_FOR;
    // The reply calls `showArmies`.
    if (isFoughtFor && !this.hasRequestedArmies) CityWarLogic.getCityArmyListReq(this.record.cityID, this);
    this.hasRequestedArmies = isFoughtFor;

    const isForCrusades = !CityData.isNormalCity(this.record.cityID);
    this.view.setPage('c_type', isForCrusades);
    if (isForCrusades) this.fillCrusade();
    else this.fillCity();
    this.updateTime();
  }

  /** Shows the received numbers of groups in the city's battle as two bars. */
  private showArmies(armies: CityWarInfoData['data'], cityId: number): void {
    if (cityId !== this.record.cityID) return;
    // An NPC army that is still on its way does not fight yet.
    const isNpcArmyOnItsWay = !!this.city.m_nAtkRemain;
    const shownArmies = isNpcArmyOnItsWay ? withoutNpcAttackers(armies) : armies;
    this.m_msgCityWarArmy = shownArmies;
    // Cities for crusades have a layout of their own, with the same bars.
    const { cityView: city, crusadeView: crusade, isForDefence } = this;
    showStrengths(
      city.getChild('img_bar_bg'),
      [city.getChild('bar_atk'), city.getChild('bar_protect')],
      shownArmies,
      isForDefence,
    );
    showStrengths(
      crusade.getChild('img_bar_bg'),
      [crusade.getChild('bar_atk'), crusade.getChild('bar_protect')],
      shownArmies,
      isForDefence,
    );
  }

  private get isForDefence(): boolean {
    return isForDefenders(this.city.m_nMyType, this.city);
  }

  /** Lists the groups that fight for the city. */
  private openArmies(): void {
    const { m_msgCityWarArmy: armies, isForDefence } = this;
    if (armies) openPanel(P.CITY_WAR_INFO, { data: armies, cType: ArmyListKind.WITH_STRENGTHS, isForDefence });
  }

  /** Shows the state of an ordinary city, the possible actions, and the items that can lower its level. */
  private fillCity(): void {
    const { city, cityView: view } = this;
    const { cityID } = this.record;
    view.getChild('text_number').text = String(cityID);
    view.getChild('text_name').text = city.m_temCity?.name ?? '';
    view.getChild('lod_castle').url = castlePicture(city);

    // Shows who holds the city, and whether the player's legion could take and keep it.
    const owner = LegionData.getLegionSimpleInfo(city.m_nLegionID);
    view.getChild('text_level').text = city.isEmptyCity()
      ? text(FREE_TEXT)
      : text(HELD_BY_TEXT, ComFunConfig.getFormatName(owner?.strIconName, owner?.strName ?? '–'));
    // The legion's level limits how many cities and dominion points it can have.
    const canHoldCity = CityData.inst.isDominate(cityID);
    const isWithinReach = canHoldCity && CityData.inst.isCityRoute(cityID);
    view.getChild('text_state').text = city.isMyLegion()
      ? text(OWN_TEXT)
      : text(isWithinReach ? WITHIN_REACH_TEXT : OUT_OF_REACH_TEXT, city.m_temCity?.dominate);

    this.updateButtons();
    view.setPage('cOperate', operationOf(city));
    view.setPage('main', LegionData.isMainCityID(cityID));
    view.setPage('c_state', cityPageOf(city.m_nState));

    const demotionItems = BagData.inst.getItemNum(GameDataConfig.RESOURCE_ID_CITY_DEMOTION_CARD);
    view.getChild('lbl_cost').title = String(demotionItems);
    view.getChild('lbl_cost').getChild('title').color = demotionItems
      ? GameDataConfig.RGB_C_WHITE
      : GameDataConfig.RGB_C_JINGSHIHONGColor;
  }

  /** Updates the titles of the buttons, for example "Send Troops (3)", and disables what is not possible now. */
  private updateButtons(): void {
    const { city, cityView: view } = this;
    const { m_nDeclareWarNumber: declarationsLeft, m_aryLegionBarracksArmy: armies } = LegionData.inst;
    const declareButton = view.getChild('btn_declare_war');
    declareButton.title = `${text(Text.DECLARE_WAR)} (${declarationsLeft})`;
    declareButton.enabled = declarationsLeft > 0 && city.m_nState !== CityState.PROTECTED;

    const rallyButton = view.getChild('btn_converge');
    rallyButton.title = text(city.isFire() ? RALLIED_TEXT : Text.RALLY);
    rallyButton.enabled = !city.isFire();

    const sendButton = view.getChild('btn_dispatch');
    sendButton.title = text(Text.SEND_TROOPS, armies.length);
    sendButton.enabled = armies.length > 0 && city.m_temCity?.cityType !== CAPITAL;

    const giveUpButton = view.getChild('btn_give_up');
    giveUpButton.title = text(GIVE_UP_TEXT);
    const mayGiveUpCities = LegionData.inst.factionJudge('drop');
    giveUpButton.enabled = mayGiveUpCities;
  }

  /** Shows the rewards for taking the city in a crusade, and the legion level that a crusade needs. */
  private fillCrusade(): void {
    const { cityID } = this.record;
    const { name = '', cityType = 0, factionlv: neededLevel } = this.city.m_temCity ?? {};
    const view = this.crusadeView;
    // Cities for crusades have the grades 11, 21 and so on. The tens are their level.
    const level = Math.floor(cityType / 10);
    const countsForMission = LegionData.checkLegionUpByCityId(cityID);
    view.setPage('c_task', countsForMission);
    view.getChild('text_name').text = name;
    view.getChild('lod_castle').url = ResConfig.getCityIconByID(cityID, 'neutral');
    view.getChild('text_level').text = `${TemplateReader.getLanguageById(LEVEL_TEXT)}: ${level}`;
    showCrusadeRewards(view.getChild('list_reward2'), view.getChild('list_reward'), cityID);
    view.getChild('text_no1').text = TemplateReader.getLanguageById2(Text.NEEDS_LEGION_LEVEL, neededLevel);
  }

  /** Updates what changes with time: states, countdowns and what the player must wait for. Called every second. */
  private updateTime(): void {
    if (CityData.isNormalCity(this.city.m_nCityID)) this.updateCityTime();
    else this.updateCrusadeTime();
  }

  /** Shows how long the city is still protected, or when the declared war begins and who attacks. */
  private updateCityTime(): void {
    const { city, cityView: view } = this;
    const timeLeft = ComFunConfig.frameTime(Math.max(0, city.m_nStateParam - CharData.time));
    if (city.m_nState === CityState.PROTECTED)
      view.getChild('text_citystate').text = TemplateReader.getLanguageById2(PROTECTED_FOR_TEXT, timeLeft);
    else if (city.m_nState === CityState.DECLARED) {
      const attacker = formatLegionName(Number(city.m_strAtkName), LegionNameForm.TAG_AND_NAME);
      view.getChild('text_citystate').text = TemplateReader.getLanguageById2(ATTACK_IN_TEXT, timeLeft, attacker);
    }
    view.getChild('text_des').text = this.obstacles().join('\n');
  }

  /** Texts for what the player must know or wait for before the legion can take the city, one for each line. */
  private obstacles(): string[] {
    const { city } = this;
    const { inst } = LegionData;
    const { time } = CharData;
    const operation = operationOf(city);
    const timeUntil = (until: number) => ComFunConfig.frameTime(until - time);
    const lines: string[] = [];
    const mustWaitForDeclaration = operation === Operation.DECLARE && inst.m_nDeclareWarNextTime > time;
    if (mustWaitForDeclaration) lines.push(text(NEXT_DECLARATION_TEXT, timeUntil(inst.m_nDeclareWarNextTime)));

    const isOwnWarDeclared = city.m_nState === CityState.DECLARED && city.isAttackedByMyLegion();
    if (isOwnWarDeclared && city.m_nStateParam > time) lines.push(text(Text.BATTLE_IN, timeUntil(city.m_nStateParam)));

    if (operation === Operation.OWN) lines.push(text(OWN_CITY_TEXT));
    lines.push(...limitOfGrade(city));
    if (!CityData.inst.isCityRoute(this.record.cityID)) lines.push(text(NO_ROAD_TEXT));
    return lines;
  }

  /** Called every second, since no event marks the start or end of a crusade (planned attack on a city). */
  private updateCrusadeTime(): void {
    const { crusadeView: view } = this;
    const upcoming = true;
    const nextCrusade = LegionData.getNextTF(this.record.cityID, upcoming);
    view.setPage('c_state', crusadePageOf(this.city));
    if (!nextCrusade) return;
    const secondsToStart = Math.ceil(Math.max(0, nextCrusade.startTime - CharData.time));
    view.getChild('text_choose').text = TemplateReader.getLanguageById2(
      CRUSADE_IN_TEXT,
      ComFunConfig.frameTime(secondsToStart),
    );
  }

  /** Opens the list of crusades, and over it the windows that plan a crusade against this city. */
  private planCrusade(): void {
    const mayLeadCrusades = LegionData.inst.factionJudge('Crusade');
    if (!mayLeadCrusades) {
      prompt(MAY_NOT_LEAD_TEXT);
      return;
    }
    const { cityID } = this.record;
    this.closeInterface();
    openPanel(P.LEGION_TF);
    openPanel(P.LEGION_TF_CREATE);
    openPanel(P.LEGION_TF_SELECT_CITY, { tab: cityID });
  }

  /** Part of the window for ordinary cities. */
  private get cityView() {
    return this.view.getChild('com_window');
  }

  /** Part of the window for cities that can be taken in crusades only. */
  private get crusadeView() {
    return this.view.getChild('n59');
  }

  private get city(): CityCellData {
    return CityData.inst.getCityInfo(this.record.cityID)!;
  }
}

/** The armies at a city before an attacking NPC army arrives. The total then has the number of players' groups. */
const withoutNpcAttackers = (armies: CityWarInfoData['data']): CityWarInfoData['data'] => ({
  ...armies,
  atkNpcNum: 0,
  totalAtkNpcNum: armies.atkGroupsInfo?.length,
});

/** What the player's post in the legion and the state of the city let him do there. */
function operationOf(city: CityCellData): Operation {
  if (city.isMyLegion()) return mayManageCities() ? Operation.OWN : Operation.ONLY_TROOPS;
  // The button to declare war is shown to all members. `declareWar` checks their right.
  if (needsDeclaration(city)) return Operation.DECLARE;
  const mayCallLegion = LegionData.inst.factionJudge('declare');
  return mayCallLegion ? Operation.ATTACK : Operation.ONLY_TROOPS;
}

const mayManageCities = (): boolean => LegionData.inst.factionJudge('drop') || LegionData.inst.factionJudge('SetPower');

/** Whether the legion must declare war before it can send troops to a city. */
function needsDeclaration(city: CityCellData): boolean {
  const grade = city.m_temCity?.cityType ?? 0;
  const isFortress = grade >= DECLARED_FROM && grade < CAPITAL;
  // While an NPC army attacks a city (`isAttackedByLand`), all players can help to defend it.
  const isAtWar = city.isAttackedByMyLegion() || city.isAttackedByLand();
  return isFortress && !isAtWar;
}

function cityPageOf(state: CityState): CityPage {
  if (state >= CityState.FOUGHT_FOR) return CityPage.BATTLE;
  return state === CityState.PEACE ? CityPage.PEACE : CityPage.COUNTDOWN;
}

/** Says that the capital is never taken, or that the legion already holds as many cities of this grade as it may. */
function limitOfGrade(city: CityCellData): string[] {
  const grade = city.m_temCity?.cityType ?? 0;
  if (grade === CAPITAL) return [text(Text.NEVER_TAKEN)];
  const heldCities = CityData.getHaveCityValue(grade);
  const mostCities = CityData.getMaxCity(grade, LegionData.inst.legionLevel);
  const isLimitReached = heldCities >= mostCities && !city.isMyLegion();
  return isLimitReached ? [text(OF_THIS_KIND_TEXT, heldCities, mostCities)] : [];
}

/** What the window shows about crusades against a city: that of the current hour, or whether one can be planned. */
function crusadePageOf(city: CityCellData): CrusadePage {
  const now = CharData.time;
  const today = 0;
  const bookedBy = city.getTFLegionID(today, TimeUtil.getTimeHours(now));
  if (!bookedBy) return planningPageOf(city);
  if (bookedBy !== LegionData.inst.m_nID) return CrusadePage.OTHER_LEGION;
  const ownCrusade = LegionData.getNextTF(city.m_nCityID);
  const hasResult = !!ownCrusade?.battleEndTime;
  if (hasResult) return CrusadePage.ENDED;
  const battleSeconds = numberSetting(Setting.CRUSADE_BATTLE_SECONDS);
  const isBattleTime = !!ownCrusade && now < ownCrusade.startTime + battleSeconds;
  return isBattleTime ? CrusadePage.BATTLE : CrusadePage.BATTLE_TIME_OVER;
}

/** Whether the player's legion has planned a crusade against a city or can still do so today. */
function planningPageOf(city: CityCellData): CrusadePage {
  const isPlanned = !!LegionData.getNextTF(city.m_nCityID, true);
  if (isPlanned) return CrusadePage.PLANNED;
  if (LegionData.getTFSurplusCreateValue() <= 0) return CrusadePage.NONE_LEFT_TODAY;
  const plan = city.getTFState();
  if (plan === CrusadePlan.ALL_TAKEN || plan === CrusadePlan.NO_ROOM) return CrusadePage.HOURS_TAKEN;
  return plan === CrusadePlan.LEGION_LEVEL ? CrusadePage.LEGION_LEVEL_TOO_LOW : CrusadePage.CAN_PLAN;
}

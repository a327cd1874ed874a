import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { ownedCount } from '../items/BagData';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import { showCrusadeRewards } from '../legion/crusade/crusadeRewards';
import * as act from '../legion/territory/cityActions';
import { CharData } from '../player/CharData';
import { QF_Window } from '../ui/framework/QF_Window';
import { type CityCellData, CrusadePlan } from './CityCellData';
import { CityData } from './CityData';
import { CAPITAL, CityState, DECLARED_FROM, recoveryTime } from './cityRules';
import type { WMapCiewCityData } from './WMapCiewCityData';
import { MessageBoxKind } from '../core/MessageBoxKind';

const CHANGES = [
  E.CITY_UPDATE_ALL,
  E.CITY_UPDATE,
  E.LEGION_UPDATE,
  E.LEGION_BARRACKS_UPDATE,
  E.LEGION_TF_FRIST_CITY,
] as const;
/** Pages of the controller `c_type`. */
enum View {
  /** A city of another owner. */
  CITY,
  /** A side city, which can only be attacked in crusades (wars that a legion plans for a certain hour). */
  CRUSADE,
  CRUSADE_LEVEL_TOO_LOW,
  CRUSADE_WITHOUT_LEGION,
  OWN_CITY,
}

/** Texts of the city's states, by `CityState`. */
const STATE_TEXTS: readonly TextId[] = [106046, 501039, 105193, 501044, 501044];
const DECLARED_TEXT = 501046;
const NO_LEGION_TEXT = 601817;
const CRUSADES_LEFT_TEXT = 601829;
const DOMINION_TEXT = 501138;
const DOMINION_ALONE_TEXT = 501141;
const RECOVERY_TEXT = 502005;
const MINUTE_MS = 60_000;
const MAY_NOT_PLAN_TEXT = 601842;
const NO_ARMIES_TEXT = 601192;

/**
 * Window with the state of a city, and with what the player's legion can do there: declare war, call its members (`rally`),
 * send troops, or give the city up. Legions can hold most cities (`showNormalCity`). Side cities can only be attacked in
 * crusades, which are wars that a legion plans for a certain hour (`showSideCity`).
 */
export class WMapCiewCity extends QF_Window<'WolrdMap/WMapCiewCity'> {
  private CityID = 0;

  constructor() {
    super('WolrdMap/WMapCiewCity');
    const { view } = this;
    const close = () => this.closeInterface();
    view.getChild('btn_DeclareWar').onClick(this, this.DeclareWar);
    view.getChild('btn_Fire').onClick(this, () => act.rally(this.city, close));
    view.getChild('btn_Redeploy').onClick(this, this.Redeploy);
    view.getChild('btn_giveup').onClick(this, this.Giveup);
    view.getChild('btn_city_lv').onClick(this, () => act.lowerLevel(this.city));
    view.getChild('btn_crusade').onClick(this, this.JumpCrusade);
    act.showDemotionItem(view.getChild('lbl_cost'));
  }

  private get city(): CityCellData {
    return CityData.inst.getCityInfo(this.CityID)!;
  }

  override onDisplay(record: WMapCiewCityData): boolean {
    this.CityID = record.cityId;
    if (!this.city) return false;
    super.onDisplay(record);
    this.setCityData();
    for (const event of CHANGES) GameEventManager.on(event, this, this.setCityData);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, LegionLogic.reloadDeclarations);
    return true;
  }

  protected override belongingsChanged(): void {
    this.setCityData();
  }

  /** Shows the city again after it, the player's legion or his items have changed. */
  private setCityData(): void {
    const { view, city } = this;
    const row = city.m_temCity;
    this.setTitle({ strTitle: row?.name });
    view.getChild('cityIcon').url = ResConfig.getCityIconByID(this.CityID, city.isMyLegion() ? 'own' : 'enemy');
    view.getChild('cityType').text = `${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${row?.cityType}`;
    view.getChild('lbl_cost').title = ComFunConfig.frameValue2(
      ownedCount(GameDataConfig.RESOURCE_ID_CITY_DEMOTION_CARD),
    );
    const canLegionsHoldCity = CityData.isNormalCity(this.CityID);
    if (canLegionsHoldCity) this.showNormalCity();
    else this.showSideCity();
  }

  /** Shows a city that can only be attacked in crusades, with their rewards and what the player's legion needs. */
  private showSideCity(): void {
    const { view } = this;
    const text = TemplateReader.getLanguageById2;
    const neededLevel = this.city.m_temCity?.factionlv;
    const crusadesLeft = LegionData.getTFSurplusCreateValue();
    const hasLegion = LegionData.isHaveLegion();
    const hasLevel = LegionData.inst.legionLevel >= (neededLevel ?? 0);
    const viewInLegion = hasLevel ? View.CRUSADE : View.CRUSADE_LEVEL_TOO_LOW;
    view.setPage('c_type', hasLegion ? viewInLegion : View.CRUSADE_WITHOUT_LEGION);
    // Hides the button that plans a crusade.
    view.setPage('c_state', crusadesLeft <= 0);
    view.getChild('text_factionlv').text = hasLegion
      ? text(Text.NEEDS_LEGION_LEVEL, neededLevel)
      : text(NO_LEGION_TEXT);
    view.getChild('text_crusadetime').text = text(CRUSADES_LEFT_TEXT, crusadesLeft);
    showCrusadeRewards(view.getChild('lst_rewards_first'), view.getChild('lst_crusaderewards'), this.CityID);
  }

  /** Shows owner, state, garrison and bonus of a city that legions can hold, and what the player's legion can do there. */
  private showNormalCity(): void {
    const { view, city } = this;
    const text = TemplateReader.getLanguageById2;
    const state = text(STATE_TEXTS[city.m_nState] ?? STATE_TEXTS[0]);
    const garrison = String(city.m_defNum);
    const recovery = `(${text(RECOVERY_TEXT, 1, this.recoveredEachMinute())})`;
    view.setPage('c_type', city.isMyLegion() ? View.OWN_CITY : View.CITY);
    const owner = city.isEmptyCity() ? undefined : LegionData.getLegionSimpleInfo(city.m_nLegionID);
    view.getChild('gueishu').text = owner
      ? ComFunConfig.getFormatName(owner.strIconName, owner.strName)
      : text(Text.NOBODY);
    view.getChild('zhuangtai').text = state;
    view.getChild('buduei').text = garrison;
    view.getChild('hueifu').text = recovery;
    view.getChild('lv').text = String(city.m_cityLevel);
    view.getChild('buff').text = bonusText(city.m_temCity?.buff ?? '');
    const hasRightToGiveUp = LegionData.inst.factionJudge('drop');
    view.getChild('btn_giveup').grayed = !hasRightToGiveUp;
    this.showDominion();
    this.UpData();
  }

  /**
   * Shows the dominion points of the city and the sum of those of the legion's cities, which the level of the legion
   * limits.
   */
  private showDominion(): void {
    const text = TemplateReader.getLanguageById2;
    const pointsOfCity = this.city.m_temCity?.dominate;
    const canHoldCity = CityData.inst.isDominate(this.CityID);
    const color = canHoldCity ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    const pointsOfLegion = `[color=${color}]${CityData.getDominateNum()}[/color]`;
    this.view.getChild('text_dominate').text = LegionData.isHaveLegion()
      ? text(DOMINION_TEXT, pointsOfCity, pointsOfLegion, CityData.getMaxDominateNum())
      : text(DOMINION_ALONE_TEXT, pointsOfCity);
  }

  /** Number of troops that the garrison regains each minute, with two decimals. */
  private recoveredEachMinute(): number {
    const { m_temCity, m_nLegionID, m_propertySMap } = this.city;
    const msPerTroop = m_temCity ? recoveryTime(m_temCity, m_nLegionID) : 0;
    // Only seasons (contests of four servers) have this bonus, in hundredths of a percent.
    const bonus = ManageBasis.CrossServerLogic?.isCrossService() ? (m_propertySMap.czarmycdPer ?? 0) : 0;
    return msPerTroop ? Math.round((100 * MINUTE_MS * (1 + bonus / 10_000)) / msPerTroop) / 100 : 0;
  }

  /** Updates the buttons that declare war, call the legion to the city and send troops. */
  private UpData(): void {
    const { view, city } = this;
    const { m_nDeclareWarNumber, m_aryLegionBarracksArmy: troops } = LegionData.inst;
    const isCapital = this.grade === CAPITAL;
    const text = TemplateReader.getLanguageById2;

    const declare = view.getChild('btn_DeclareWar');
    const rally = view.getChild('btn_Fire');
    const send = view.getChild('btn_Redeploy');
    const declareText = city.isAttackedByMyLegion() ? DECLARED_TEXT : Text.DECLARE_WAR;
    declare.title = `${text(declareText)}(${m_nDeclareWarNumber})`;
    rally.title = this.rallyTitle(isCapital);
    send.title = text(Text.SEND_TROOPS, troops.length);

    if (isCapital) {
      // Legions never fight for capitals.
      declare.enabled = rally.enabled = send.enabled = false;
    } else if (!LegionData.isHaveLegion()) {
      // A tap tells the player that he needs a legion.
      declare.enabled = rally.enabled = send.enabled = true;
    } else {
      declare.enabled = this.isLarge && city.m_nState === CityState.PEACE && !city.isMyLegion();
      rally.enabled = this.canRally();
      send.enabled = troops.length > 0 && this.canSendTroops();
    }
  }

  private get grade(): number {
    return this.city.m_temCity?.cityType ?? 0;
  }

  /** Whether war must be declared on the city before it can be attacked. */
  private get isLarge(): boolean {
    return this.grade >= DECLARED_FROM;
  }

  /** Whether the player can call his legion to the city, or cancel the call. */
  private canRally(): boolean {
    const { city } = this;
    const canCancelCall = city.isFire();
    if (canCancelCall) return true;
    if (city.isMyLegion()) return false;
    const isLargePlayerCity = this.isLarge && city.isPlayerCity();
    if (!isLargePlayerCity || city.isAttackedByMyLegion()) return true;
    // All legions can help a city against an NPC army.
    return city.m_nState >= CityState.DECLARED && city.isAttackedByLand();
  }

  /** Whether the player's legion can send troops to the city. */
  private canSendTroops(): boolean {
    const { city } = this;
    // Only the two legions at war fight for a large city of players. Against an NPC army, all legions can help.
    const isForLegionsAtWar = this.isLarge && city.isPlayerCity() && !city.isAttackedByLand();
    const isAtWarHere = city.m_nState !== CityState.PROTECTED && (city.isMyLegion() || city.isAttackedByMyLegion());
    return !isForLegionsAtWar || isAtWarHere;
  }

  /** Title of the button that calls the legion to the city, with the number of calls that are left. */
  private rallyTitle(isCapital: boolean): string {
    const text = TemplateReader.getLanguageById2;
    if (isCapital) return text(Text.RALLY);
    if (this.city.isFire() && LegionData.isHaveLegion()) return text(Text.CANCEL_RALLY);
    return `${text(Text.RALLY)}(${LegionData.inst.getSurplusJihuoValue()})`;
  }

  /** Declares war on the city, after the player has confirmed. */
  private DeclareWar(): void {
    // Each of these conditions shows a message if it is not met.
    const mayDeclare = act.isWarTime({ forDeclaration: true }) && act.hasRight('declare') && act.hasDeclaration();
    if (!mayDeclare) return;
    const { city } = this;
    const { m_nCityID: cityId } = city;
    const afterWarning = () => this.declareNow(cityId);
    const withoutWarning = () => this.askThenDeclare(city);
    // If the legion could not keep the city, a warning replaces the usual question.
    act.warnOfLimits(cityId, act.FULL_DECLARE_TEXT, act.NO_ROAD_DECLARE_TEXT, afterWarning, withoutWarning);
  }

  private askThenDeclare(city: CityCellData): void {
    const question = TemplateReader.getLanguageById2(act.ASK_DECLARE_TEXT, city.m_temCity?.name);
    // The question closes when the state of the city changes.
    const stateOfCity = () => city.m_nState;
    confirmThen(question, () => this.declareNow(city.m_nCityID), stateOfCity);
  }

  private declareNow(cityID: number): void {
    this.closeInterface();
    LegionLogic.sendDeclareWar({ cityID });
  }

  /** Gives up a city of the player's legion, after he has seen what that means for its territory level. */
  private Giveup(): void {
    // `isWarTime` shows a message if the answer is no.
    if (!act.isWarTime()) return;
    const hasRightToGiveUp = LegionData.inst.factionJudge('drop');
    if (!hasRightToGiveUp) {
      prompt(Text.MAY_NOT_GIVE_UP);
      this.closeInterface();
      return;
    }
    const { city } = this;
    const { m_nCityID: cityID, m_temCity } = city;
    const pointsLeft = CityData.getDominateNum() - (m_temCity?.dominate ?? 0);
    const levelLeft = LegionData.getNowTZlevel(pointsLeft);
    confirmThen(
      TemplateReader.getLanguageById2(Text.ASK_GIVE_UP_CITY, pointsLeft, CityData.getMaxDominateNum(), levelLeft),
      () => LegionLogic.sendGiveUp({ cityID }),
      () => city.isMyLegion(),
    );
  }

  /** Opens the window that sends troop groups from the legion's barracks to the city. */
  private Redeploy(): void {
    if (!act.isWarTime()) return;
    const groups = LegionData.inst.m_aryLegionBarracksArmy;
    // Every member may send his own groups. Sending the groups of other members needs the right "team".
    const hasOwnGroup = groups.some(({ m_nPlayerUID }) => m_nPlayerUID === CharData.playerUid);
    if (!hasOwnGroup && !act.hasRight('team')) return;
    if (!groups.length) {
      prompt(NO_ARMIES_TEXT);
      return;
    }
    if (act.awaitsDeclaration(this.city)) {
      prompt(Text.NOT_DECLARED);
      return;
    }
    const cityID = this.CityID;
    const chooseGroups = () => {
      this.closeInterface();
      openPanel(P.LEGION_MAP_CITY_DISPATCH_WND, { cityID });
    };
    const warning = this.warningBeforeSending();
    if (warning) confirmThen(TemplateReader.getLanguageById(warning), chooseGroups);
    else chooseGroups();
  }

  /** Question for a player whose legion could not keep the city, because it has no room or no road for it; 0 for none. */
  private warningBeforeSending(): TextId {
    const { city, CityID: cityId } = this;
    const { inst } = CityData;
    const wars = inst.warsBefore(cityId);
    // Troops that help against an NPC army do not conquer the city.
    if (city.isAttackedByLand()) return 0;
    if (!inst.isDominate(cityId, wars)) return Text.SEND_THOUGH_FULL;
    return inst.isCityRoute(cityId, wars) ? 0 : Text.SEND_WITHOUT_ROAD;
  }

  /** Opens the windows that plan a crusade (war at a booked hour), with this city chosen. */
  private JumpCrusade(): void {
    const plan = this.city.getTFState();
    const hasRightToPlan = LegionData.inst.factionJudge('Crusade');
    if (!hasRightToPlan) prompt(MAY_NOT_PLAN_TEXT);
    else if (plan === CrusadePlan.ALL_TAKEN || plan === CrusadePlan.NO_ROOM) prompt(Text.EVERY_HOUR_TAKEN);
    else {
      const tab = this.CityID;
      this.closeInterface();
      openPanel(P.LEGION_TF);
      // Receives the city from the window above it.
      openPanel(P.LEGION_TF_CREATE);
      openPanel(P.LEGION_TF_SELECT_CITY, { tab });
    }
  }
}

/** Asks the player to confirm. The question closes when the value of `about` changes. */
const confirmThen = (content: string, go: () => void, about?: () => unknown) =>
  openPanel(P.COMMON_MESSAGEBOX, { state: MessageBoxKind.QUESTION, content, about, okHandler: Callback.of(null, go) });

/** Bonus of a city for the legion that holds it. `bonus` is "attribute:percent:amount". */
function bonusText(bonus: string): string {
  const [attribute, percent, amount] = bonus.split(':');
  if (!attribute) return '';
  const name = TemplateReader.getPropertyToName(attribute);
  return `${name} +${percent}%\n${name} +${amount}`;
}

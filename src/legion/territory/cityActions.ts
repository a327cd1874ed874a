import { GameDataConfig } from '../../core/GameDataConfig';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiLabel } from '../../engine/ui/UiLabel';
import { CharData } from '../../player/CharData';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityState, DECLARED_FROM, isReached, Truce, WarType, TruceMessages } from '../../worldmap/cityRules';
import { TRUCES } from '../../worldmap/isTruce';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

// Actions of a legion on a city, which several windows offer: declare war, rally (call all members there), send troops,
// give the city up, make it the main city, lower its level, watch its battle. Each action checks its conditions and
// tells the player which one is not met. Then it asks him if needed, sends the request, and closes the window that has
// offered it.

const NOT_YOURS_TO_DECLARE_TEXT = 501045;
export const FULL_DECLARE_TEXT = 501096;
export const NO_ROAD_DECLARE_TEXT = 501097;
export const ASK_DECLARE_TEXT = 501062;
const ALSO_RALLY_TEXT = 601373;
const NOT_IN_DANGER_TEXT = 601935;
const GIVE_UP_MAIN_TEXT = 601690;
const GIVE_UP_TEXT = 601185;
const MAIN_CITY_FORBIDDEN_TEXT = 601545;
const MAIN_CITY_LATER_TEXT = 601554;
const ASK_MAIN_CITY_TEXT = 601547;
const CITY_TYPE_TEXTS: readonly TextId[] = [601313, 601314, 601315, 601727];
const OWN_CITY_TEXT = 601930;
const LOWEST_LEVEL_TEXT = 503078;
const WAR_HORN = 133;
const CLEAR_MORE_TEXT = 503077;

type Right = 'declare' | 'drop' | 'team';

/**
 * Whether no truce forbids wars now; otherwise a message says so. Shortly before a truce no war can be declared either,
 * because its battle would begin during the truce.
 */
export function isWarTime({ forDeclaration = false } = {}): boolean {
  if (forDeclaration) return TRUCES.every((truce) => truce(TruceMessages.ACTIVE_AND_NEAR) === Truce.NONE);
  return TRUCES.every((truce) => truce(TruceMessages.ACTIVE) !== Truce.ACTIVE);
}

/** Whether the player's post includes this right. If not, a message says so. */
export function hasRight(right: Right): boolean {
  if (!LegionData.isHaveLegion()) prompt(Text.MEMBERS_ONLY);
  else if (!LegionData.inst.factionJudge(right)) prompt(Text.POST_FORBIDS);
  else return true;
  return false;
}

/**
 * Called before the legion attacks a city. If the legion could not keep that city, because it has enough cities or no
 * road leads there, a question warns the player: `proceed` is called if he agrees. Without a warning, `proceedUnwarned`
 * is called at once.
 */
export function warnOfLimits(
  cityID: number,
  fullText: TextId,
  noRoadText: TextId,
  proceed: () => void,
  proceedUnwarned = proceed,
): void {
  const warning = warningAbout(cityID);
  if (warning === null) {
    proceedUnwarned();
    return;
  }
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID: warning,
    content: TemplateReader.getLanguageById(warning === MessageBoxID.LEGION_DOMINATE ? fullText : noRoadText),
    okHandler: Callback.of(null, proceed),
  });
}

/** Why the legion could not keep the city: it has enough cities, or no road leads there. Null if it could. */
function warningAbout(cityID: number): MessageBoxID | null {
  const { inst } = CityData;
  // The legion may win these wars first. Their cities then count against its limits.
  const earlierWars = inst.warsBefore(cityID);
  if (!inst.isDominate(cityID, earlierWars)) return MessageBoxID.LEGION_DOMINATE;
  return inst.isCityRoute(cityID, earlierWars) ? null : MessageBoxID.CITY_ROUTE_BLOCKED;
}

/** Whether the legion has a declaration of war left. If not, a message shows when it gets the next one. */
export function hasDeclaration(): boolean {
  const { inst } = LegionData;
  if (inst.m_nDeclareWarNumber > 0) return true;
  const secondsLeft = Math.max(0, inst.m_nDeclareWarNextTime - CharData.time);
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.NOTICE,
    reason: MessageBoxID.WMAP_CITYITEM_DECLAREWAR,
    // The message counts down to this time.
    remaining: inst.m_nDeclareWarNextTime,
    content: TemplateReader.getLanguageById2(Text.NEXT_DECLARATION, ComFunConfig.frameTime(secondsLeft)),
  });
  return false;
}

/** Declares war on a city in the name of the legion, if its rules allow it and the player confirms. */
export function declareWar(city: CityCellData, closeWindow = () => {}): void {
  if (!LegionData.isHaveLegion()) {
    prompt(Text.MEMBERS_ONLY);
    return;
  }
  const hasOtherAttacker = city.m_nState >= CityState.DECLARED && !city.isAttackedByMyLegion();
  if (hasOtherAttacker) {
    // `m_strAtkName` is the uid of a legion or the name of an NPC army.
    const attackingLegion = LegionData.getLegionSimpleInfo(Number(city.m_strAtkName))?.strName;
    prompt(Text.WAR_DECLARED_ALREADY, attackingLegion ?? city.m_strAtkName);
    return;
  }
  const mayDeclareWar = LegionData.inst.factionJudge('declare');
  if (!mayDeclareWar) {
    prompt(NOT_YOURS_TO_DECLARE_TEXT, city.m_temCity?.name);
    return;
  }
  if (!isWarTime({ forDeclaration: true }) || !hasDeclaration()) return;
  warnOfLimits(city.m_nCityID, FULL_DECLARE_TEXT, NO_ROAD_DECLARE_TEXT, () => confirmDeclaration(city, closeWindow));
}

/** Asks before war is declared. If the legion has rallies left, a checkbox in the question also sets one on the city. */
function confirmDeclaration(city: CityCellData, closeWindow: () => void): void {
  const { m_nCityID: cityID, m_temCity } = city;
  const canRally = !city.isFire() && !CityData.whyNoRally();
  openPanel(P.COMMON_MESSAGEBOX, {
    content: TemplateReader.getLanguageById2(ASK_DECLARE_TEXT, m_temCity?.name),
    ...(canRally ? withRallyCheckbox(m_temCity?.name) : WITHOUT_CHECKBOX),
    okHandler: Callback.of(null, (isChecked?: boolean) => {
      QF_SoundManager.playOtherSound(WAR_HORN);
      LegionLogic.sendDeclareWar({ cityID, isFire: canRally && isChecked === true });
      closeWindow();
    }),
  });
}

const WITHOUT_CHECKBOX = {
  state: MessageBoxKind.QUESTION,
  IsParameters: false,
  checkSelected: false,
  noLongerStr: '',
};

/** The checkbox of a question, which usually means "do not ask again", is used for the rally. */
const withRallyCheckbox = (city: string | undefined) => ({
  state: MessageBoxKind.HIDEABLE_QUESTION,
  IsParameters: true,
  checkSelected: true,
  noLongerStr: TemplateReader.getLanguageById2(ALSO_RALLY_TEXT, city),
});

/** Values of `fire` in a request about a rally. */
const CANCEL_RALLY = 0;
const SET_RALLY = 1;

/** Sets a rally on the city, which calls all members of the legion there. If there is one already, cancels it. */
export function rally(city: CityCellData, closeWindow: () => void): void {
  const { m_nCityID: cityID } = city;
  const hasRally = city.isFire() && LegionData.isHaveLegion();
  if (hasRally) {
    // Another member was a moment faster. This player wanted to set the rally too, not to cancel it.
    if (LegionLogic.wasJustCalled(cityID)) return;
    LegionLogic.sendFire({ cityID, fire: CANCEL_RALLY });
    closeWindow();
    return;
  }

  if (!hasRight('declare') || !isWarTime()) return;
  const isOwnCityInPeace = city.isMyLegion() && city.m_nState < CityState.DECLARED;
  if (isOwnCityInPeace) {
    prompt(NOT_IN_DANGER_TEXT);
    return;
  }
  // `true`: a message shows the reason if the legion cannot be called there.
  if (!CityData.isAllowFire(cityID, true)) return;

  // Asks first, because the legion has only a few rallies each day.
  const { inst } = LegionData;
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById2(Text.ASK_RALLY, inst.getSurplusJihuoValue(), inst.getMaxJihuoValue()),
    IsMaskClick: false,
    // The question closes when another member sets the rally.
    about: () => city.isFire(),
    okHandler: Callback.of(null, () => {
      LegionLogic.sendFire({ cityID, fire: SET_RALLY });
      closeWindow();
    }),
  });
}

const isFortress = ({ m_temCity }: CityCellData): boolean => (m_temCity?.cityType ?? 0) >= DECLARED_FROM;

/**
 * Whether no legion of players owns the city, and the player's legion must declare war on it before it can send troops.
 */
export const awaitsDeclaration = (city: CityCellData): boolean =>
  CityData.isNormalCity(city.m_nCityID) &&
  isFortress(city) &&
  !city.isPlayerCity() &&
  !city.isAttackedByMyLegion() &&
  city.m_nState < CityState.DECLARED &&
  city.m_nWarType !== WarType.NPC;

/**
 * Whether troops sent to the city would attack a fortress of another legion without a declared war. Only members with
 * the right to declare war may do that.
 */
function needsRightToAttack(city: CityCellData): boolean {
  const isOurWar = city.isMyLegion() || city.isAttackedByMyLegion();
  return !isOurWar && isFortress(city) && city.isPlayerCity() && city.m_nState !== CityState.DECLARED;
}

/** Opens the window that sends troop groups from the legion's barracks to a city, if the rules of war allow it. */
export function sendArmies(city: CityCellData, closeWindow: () => void): void {
  const { m_nCityID: cityID } = city;
  const openBarracks = () => {
    openPanel(P.LEGION_MAP_CITY_DISPATCH_WND, { cityID });
    closeWindow();
  };
  const isForCrusades = !CityData.isNormalCity(cityID);
  if (isForCrusades) {
    openBarracks();
    return;
  }
  if (!isWarTime()) return;
  // While an NPC army attacks, all players can help to defend the city.
  if (city.isAttackedByLand()) openBarracks();
  else if (mayFightFor(city)) warnOfLimits(cityID, Text.SEND_THOUGH_FULL, Text.SEND_WITHOUT_ROAD, openBarracks);
}

/** Whether the player may send troops to the city in a war between legions. If not, a message says why. */
function mayFightFor(city: CityCellData): boolean {
  if (awaitsDeclaration(city)) prompt(Text.NOT_DECLARED);
  else if (needsRightToAttack(city) && !LegionData.inst.factionJudge('declare'))
    prompt(NOT_YOURS_TO_DECLARE_TEXT, city.m_temCity?.name);
  else return true;
  return false;
}

/** Gives up a city of the legion after a question. */
export function giveUp(city: CityCellData, closeWindow: () => void): void {
  if (!hasRight('drop') || !isWarTime()) return;
  if (city.m_nState >= CityState.DECLARED) {
    prompt(Text.NOT_DURING_WAR);
    return;
  }

  const { m_nCityID: cityID, m_temCity } = city;
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById2(
      LegionData.isMainCityID(cityID) ? GIVE_UP_MAIN_TEXT : GIVE_UP_TEXT,
      m_temCity?.name,
    ),
    // The question closes if the legion loses the city meanwhile, or if the city becomes its main city.
    about: () => [city.isMyLegion(), LegionData.isMainCityID(cityID)].join(),
    okHandler: Callback.of(null, () => {
      LegionLogic.sendGiveUp({ cityID });
      closeWindow();
    }),
  });
}

/** Makes a city the legion's main city. It cannot be moved again for some hours, so the player confirms a move first. */
export function makeMainCity(city: CityCellData, closeWindow: () => void): void {
  const { inst } = LegionData;
  const secondsToWait = inst.m_nMainCityResetTime - CharData.time;
  const mayMoveMainCity = inst.factionJudge('SetPower');
  if (!mayMoveMainCity) {
    prompt(MAIN_CITY_FORBIDDEN_TEXT);
    return;
  }
  if (secondsToWait > 0) {
    prompt(MAIN_CITY_LATER_TEXT, ComFunConfig.frameTime(secondsToWait));
    return;
  }
  const send = () => {
    LegionLogic.sendSetMainCity(city.m_nCityID);
    closeWindow();
  };
  const currentMainCity = TemplateReader.getTemplateById(TemplateReader.CITY, inst.m_nMainCityID);
  if (!currentMainCity) {
    send();
    return;
  }

  const newMainCity = city.m_temCity;
  const hoursUntilNextMove = Math.ceil(numberSetting(Setting.MAIN_CITY_PAUSE) / 3600);
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById2(
      ASK_MAIN_CITY_TEXT,
      gradeName(currentMainCity),
      currentMainCity.name,
      gradeName(newMainCity),
      newMainCity?.name,
      hoursUntilNextMove,
    ),
    // The question closes if another officer moves the main city first.
    about: () => LegionData.inst.m_nMainCityID,
    okHandler: Callback.of(null, send),
  });
}

/** Name of a city's grade, for example "Fortress". */
const gradeName = (row: { cityType: number } | undefined) =>
  row ? TemplateReader.getLanguageById(CITY_TYPE_TEXTS[row.cityType - 1] ?? 0).trim() : '';

/** Shows the item that lowers a city's level. A tap explains the item and lists where the player gets it. */
export function showDemotionItem(label: UiLabel): void {
  label.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_CITY_DEMOTION_CARD);
  label.onClick(label, () =>
    openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: GameDataConfig.RESOURCE_ID_CITY_DEMOTION_CARD }),
  );
}

/** Uses an item that lowers the city's level, which makes it easier to conquer. */
export function lowerLevel(city: CityCellData, closeWindow?: () => void): void {
  const { m_temCity, m_cityLevel } = city;
  const lowestLevel = m_temCity?.cityLvMin ?? 0;
  if (city.isMyLegion()) prompt(OWN_CITY_TEXT);
  else if (m_cityLevel <= lowestLevel) prompt(LOWEST_LEVEL_TEXT, m_temCity?.name, lowestLevel);
  else if (city.m_nState > CityState.DECLARED) prompt(Text.NOT_DURING_WAR);
  else {
    openPanel(P.BAG_USE_WND, {
      itemID: GameDataConfig.RESOURCE_ID_CITY_DEMOTION_CARD,
      needValue: 1,
      cityId: String(city.m_nCityID),
      maxValue: m_cityLevel - lowestLevel,
      maxTextPrompt: TemplateReader.getLanguageById2(LOWEST_LEVEL_TEXT, m_temCity?.name, lowestLevel),
    });
    closeWindow?.();
  }
}

/**
 * Opens the battle scene of a city, where the reward of a successful crusade is claimed as well. The player must have
 * come far enough in the campaign.
 */
export function enterWar(cityId: number): void {
  const { CityWarLogic, WorldMapData } = ManageBasis.classes;
  const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  const lastClearedCity = WorldMapData.getMaxCityClearanceId();
  if (!city || isReached(city, lastClearedCity, CharData.lv)) CityWarLogic.cityWarEnter(cityId);
  else if (CharData.lv < city.openlv) prompt(Text.REACH_LEVEL_FOR, city.openlv, city.name);
  else prompt(CLEAR_MORE_TEXT, city.preCity - lastClearedCity, city.name);
}

import { GameDataConfig } from '../../core/GameDataConfig';
import { ComFunConfig } from '../../core/ComFunConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { CharData } from '../../player/CharData';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityData } from '../../worldmap/CityData';
import { CityState, DECLARED_FROM, isReached, Truce, WarType } from '../../worldmap/cityRules';
import { TRUCES } from '../../worldmap/isTruce';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

// Actions of a legion on a city, with their conditions and questions. Several windows use them.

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
 * Whether wars are allowed now. If a truce forbids them, a message says so. With `strict`, wars are also forbidden
 * shortly before a truce.
 */
export function isWarTime(strict = false): boolean {
  const mode = strict ? 2 : 1;
  return TRUCES.every((truce) => (strict ? truce(mode) === Truce.NONE : truce(mode) !== Truce.ACTIVE));
}

/** Whether the player's post includes this right. If not, a message says so. */
export function hasRight(right: Right): boolean {
  if (!LegionData.isHaveLegion()) prompt(Text.MEMBERS_ONLY);
  else if (!LegionData.inst.factionJudge(right)) prompt(Text.POST_FORBIDS);
  else return true;
  return false;
}

/**
 * Asks for confirmation if the legion already has enough cities or no road leads to this one. Otherwise `goAtOnce` is
 * called without a question.
 */
export function warnOfLimits(
  cityID: number,
  full: TextId,
  noRoad: TextId,
  proceed: () => void,
  goAtOnce = proceed,
): void {
  const { inst } = CityData;
  const wars = inst.warsBefore(cityID);
  const isFull = !inst.isDominate(cityID, wars);
  if (!isFull && inst.isCityRoute(cityID, wars)) {
    goAtOnce();
    return;
  }
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.HIDEABLE_QUESTION,
    popupID: isFull ? MessageBoxID.LEGION_DOMINATE : MessageBoxID.CITY_ROUTE_BLOCKED,
    content: TemplateReader.getLanguageById(isFull ? full : noRoad),
    okHandler: Callback.of(null, proceed),
  });
}

/** Whether the legion has a declaration of war left. If not, a message shows when it gets the next one. */
export function hasDeclaration(): boolean {
  const { inst } = LegionData;
  if (inst.m_nDeclareWarNumber > 0) return true;
  const secondsLeft = Math.max(0, inst.m_nDeclareWarNextTime - CharData.time);
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.NOTICE,
    reason: MessageBoxID.WMAP_CITYITEM_DECLAREWAR,
    remaining: inst.m_nDeclareWarNextTime,
    content: TemplateReader.getLanguageById2(Text.NEXT_DECLARATION, ComFunConfig.frameTime(secondsLeft)),
  });
  return false;
}

export function declareWar(city: CityCellData, done: () => void): void {
  const { m_nCityID: cityID, m_temCity } = city;
  const { inst } = LegionData;
  if (!LegionData.isHaveLegion()) {
    prompt(Text.MEMBERS_ONLY);
    return;
  }
  if (city.m_nState >= CityState.DECLARED && !city.isAttackedByMyLegion()) {
    const attacker = LegionData.getLegionSimpleInfo(Number(city.m_strAtkName))?.strName;
    prompt(Text.WAR_DECLARED_ALREADY, attacker ?? city.m_strAtkName);
    return;
  }
  if (!inst.factionJudge('declare')) {
    prompt(NOT_YOURS_TO_DECLARE_TEXT, m_temCity?.name);
    return;
  }
  if (!isWarTime(true) || !hasDeclaration()) return;
  warnOfLimits(cityID, FULL_DECLARE_TEXT, NO_ROAD_DECLARE_TEXT, () => {
    const canRally = !city.isFire() && !CityData.whyNoRally();
    openPanel(P.COMMON_MESSAGEBOX, {
      state: canRally ? MessageBoxKind.HIDEABLE_QUESTION : MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(ASK_DECLARE_TEXT, m_temCity?.name),
      IsParameters: canRally,
      checkSelected: canRally,
      noLongerStr: canRally ? TemplateReader.getLanguageById2(ALSO_RALLY_TEXT, m_temCity?.name) : '',
      okHandler: Callback.of(null, (isFire?: boolean) => {
        QF_SoundManager.playOtherSound(WAR_HORN);
        LegionLogic.sendDeclareWar({ cityID, isFire: canRally && isFire === true });
        done();
      }),
    });
  });
}

/** Calls the legion to the city, or cancels the call. */
export function rally(city: CityCellData, done: () => void): void {
  const { m_nCityID: cityID } = city;
  if (city.isFire() && LegionData.isHaveLegion()) {
    if (LegionLogic.wasJustCalled(cityID)) return;
    LegionLogic.sendFire({ cityID, fire: 0 });
    done();
    return;
  }
  if (!hasRight('declare') || !isWarTime()) return;
  if (city.isMyLegion() && city.m_nState < CityState.DECLARED) {
    prompt(NOT_IN_DANGER_TEXT);
    return;
  }
  if (!CityData.isAllowFire(cityID, true)) return;
  const { inst } = LegionData;
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById2(Text.ASK_RALLY, inst.getSurplusJihuoValue(), inst.getMaxJihuoValue()),
    IsMaskClick: false,
    about: () => city.isFire(),
    okHandler: Callback.of(null, () => {
      LegionLogic.sendFire({ cityID, fire: 1 });
      done();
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

/** Opens the window that sends troop groups from the barracks. */
export function sendArmies(city: CityCellData, done: () => void): void {
  const { m_nCityID: cityID } = city;
  const open = () => {
    openPanel(P.LEGION_MAP_CITY_DISPATCH_WND, { cityID });
    done();
  };
  if (!CityData.isNormalCity(cityID)) {
    open();
    return;
  }
  if (!isWarTime()) return;
  const isOurs = city.isMyLegion() || city.isAttackedByMyLegion();
  if (city.isAttackedByLand()) open();
  else if (awaitsDeclaration(city)) prompt(Text.NOT_DECLARED);
  else if (
    !isOurs &&
    isFortress(city) &&
    city.isPlayerCity() &&
    city.m_nState !== CityState.DECLARED &&
    !LegionData.inst.factionJudge('declare')
  )
    prompt(NOT_YOURS_TO_DECLARE_TEXT, city.m_temCity?.name);
  else warnOfLimits(cityID, Text.SEND_THOUGH_FULL, Text.SEND_WITHOUT_ROAD, open);
}

export function giveUp(city: CityCellData, done: () => void): void {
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
    about: () => [city.isMyLegion(), LegionData.isMainCityID(cityID)].join(),
    okHandler: Callback.of(null, () => {
      LegionLogic.sendGiveUp({ cityID });
      done();
    }),
  });
}

const grade = (row: { cityType: number } | undefined) =>
  row ? TemplateReader.getLanguageById(CITY_TYPE_TEXTS[row.cityType - 1] ?? 0).trim() : '';

export function makeMainCity(city: CityCellData, done: () => void): void {
  const { inst } = LegionData;
  const secondsToWait = inst.m_nMainCityResetTime - CharData.time;
  if (!inst.factionJudge('SetPower')) {
    prompt(MAIN_CITY_FORBIDDEN_TEXT);
    return;
  }
  if (secondsToWait > 0) {
    prompt(MAIN_CITY_LATER_TEXT, ComFunConfig.frameTime(secondsToWait));
    return;
  }
  const send = () => {
    LegionLogic.sendSetMainCity(city.m_nCityID);
    done();
  };
  const before = TemplateReader.getTemplateById(TemplateReader.CITY, inst.m_nMainCityID);
  if (!before) {
    send();
    return;
  }
  const hours = Math.ceil(numberSetting(Setting.MAIN_CITY_PAUSE) / 3600);
  const { m_temCity } = city;
  openPanel(P.COMMON_MESSAGEBOX, {
    state: MessageBoxKind.QUESTION,
    content: TemplateReader.getLanguageById2(
      ASK_MAIN_CITY_TEXT,
      grade(before),
      before.name,
      grade(m_temCity),
      m_temCity?.name,
      hours,
    ),
    about: () => inst.m_nMainCityID,
    okHandler: Callback.of(null, send),
  });
}

/** Uses an item that lowers the city's level, which makes it easier to conquer. */
export function lowerLevel(city: CityCellData, done?: () => void): void {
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
    done?.();
  }
}

/** Opens the battle scene of a city, where the reward of a successful crusade is claimed as well. */
export function enterWar(cityId: number): void {
  const { CityWarLogic, WorldMapData } = ManageBasis.classes;
  const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
  const cleared = WorldMapData.getMaxCityClearanceId();
  if (!city || isReached(city, cleared, CharData.lv)) CityWarLogic.cityWarEnter(cityId);
  else if (CharData.lv < city.openlv) prompt(Text.REACH_LEVEL_FOR, city.openlv, city.name);
  else prompt(CLEAR_MORE_TEXT, city.preCity - cleared, city.name);
}

import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { cityName } from '../core/names';
import { num } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { openIfFree } from '../core/openWhenFree';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { goToCity } from '../worldmap/goToCity';
import { dayBuffNews } from './dayBuffNews';
import { LegionData } from './LegionData';
import { MessageBoxKind } from '../core/MessageBoxKind';

// Requests for the legion's cities: declarations of war, rallies, the main city, and skills in city wars. A rally calls
// all members to a city; the messages name it "fire". `recv…` stores a reply in `LegionData` and fires the event that
// redraws the windows.

const { API } = Proto;
const E = GameEventType;
const MAIN_CITY_TEXT = 601548;
const DECLARED_TEXT = 601371;
const DECLARED_AND_RALLIED_TEXT = 601370;
const RALLY_ON_OWN_TEXT = 1106037;
const GO_TO_RALLY_TEXT = 1106029;

/** Declares war on a city. With `isFire`, the legion is called there too. */
export function sendDeclareWar({ cityID, isFire = false }: { cityID: number; isFire?: boolean }): void {
  Requests.send(API.ProtoFaction_FactionDeclareWarReq, { cityId: cityID, fire: Number(isFire) }, { once: cityID });
}

export function recvDeclareWar({ cityId, fire }: Reply<'ProtoFaction_FactionDeclareWarReq'>): void {
  prompt(fire ? DECLARED_AND_RALLIED_TEXT : DECLARED_TEXT, cityName(cityId));
}

/** Calls the legion to a city (`fire` 1), or cancels the call (0). Asks first if the legion already holds the city. */
export function sendFire({ cityID, fire }: { cityID: number; fire: number }): void {
  const city = ManageBasis.CityData.getCityInfo(cityID);
  if (!ManageBasis.classes.CityData.isNormalCity(cityID)) return;
  const send = () =>
    void Requests.send(API.ProtoFaction_FactionFireOnCityReq, { cityId: cityID, fireOrNot: fire }, { once: cityID });

  const isCallToOwnCity = !!fire && city?.isMyLegion();
  if (!isCallToOwnCity) send();
  else
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById(RALLY_ON_OWN_TEXT),
      okHandler: Callback.of(null, send),
    });
}

/** When and to which city the legion was called last. */
let lastCall = { cityID: 0, at: 0 };
const RECENT_CALL_MS = 1500;

/**
 * Whether the legion was called to this city a moment ago. A player who taps now wants to call it, not to cancel the
 * call.
 */
export const wasJustCalled = (cityID: number): boolean =>
  lastCall.cityID === cityID && timer.now - lastCall.at < RECENT_CALL_MS;

/** Called when a member has called the legion to a city, and when the player himself has cancelled such a call. */
export function recvFire({
  fireTimes: callsToday,
  cityId,
  playerUid,
}: Reply<'ProtoFaction_FactionFireOnCityReq'>): void {
  const { m_nJihuoValue: callsBefore } = LegionData.inst;
  const isNewCall = callsToday > callsBefore;
  // `wasJustCalled` reads `lastCall`.
  if (isNewCall) lastCall = { cityID: cityId, at: timer.now };
  LegionData.inst.m_nJihuoValue = callsToday;

  // Updates the windows of cities, since they show how often the legion can still be called today.
  GameEventManager.event(E.CITY_UPDATE, [cityId]);

  // Asks the player whether to go to the city to which another member has called the legion.
  const isOwnCall = num(playerUid) === CharData.playerUid;
  const city = cityName(cityId);
  if (isOwnCall || !city) return;
  // Does not ask while another window is open.
  openIfFree('result', () =>
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content: TemplateReader.getLanguageById2(GO_TO_RALLY_TEXT, city),
      okHandler: Callback.of(null, () => goToCity(cityId)),
    }),
  );
}

export function sendGiveUp({ cityID }: { cityID: number }): void {
  Requests.send(API.ProtoFaction_FactionGiveUpCityReq, { cityId: cityID }, { once: cityID });
}

export function recvGiveUp(reply: Reply<'ProtoFaction_FactionGiveUpCityReq'>): void {
  GameEventManager.eventMsg(API.ProtoFaction_FactionGiveUpCityReq, reply);
}

export function sendSetMainCity(cityId: number): void {
  Requests.send(API.ProtoFaction_FactionSetMainCityReq, { cityId }, { once: true });
}

/** Takes over the legion's main city. There is no message for a city that the server has chosen (`random`). */
export function recvSetMainCity({ cityId, random, resetTime }: Reply<'ProtoFaction_FactionSetMainCityReq'>): void {
  const { inst } = LegionData;
  const isNewChoice = !random && cityId !== inst.m_nMainCityID;
  if (isNewChoice) prompt(MAIN_CITY_TEXT, cityName(cityId));
  inst.m_nMainCityID = cityId;
  inst.m_nMainCityResetTime = num(resetTime);
  GameEventManager.event(E.LEGION_MAIN_CITY_UPDATE);
}

/** Uses a skill of the legion, or with `factionSkill` false one of the player's own, in the current city war. */
export function sendFactionUseDayBuff(id: number, factionSkill = true): void {
  Requests.send(API.ProtoFaction_FactionUseDayBuffReq, { id, factionSkill }, { once: id });
}

/** Announces the use of a skill in a war that the player is watching. */
export function recvFactionUseDayBuff(use: Reply<'ProtoFaction_FactionUseDayBuffReq'>): void {
  const news = dayBuffNews(use);
  if (news) prompt(...news);
  const { CityWarLogic } = ManageBasis.classes;
  const { cityWarData: shownWar } = CityWarLogic;
  if (shownWar?.cityId === use.cityId) shownWar.updateSkills(use.cityTech);
  GameEventManager.event(E.CITY_SKILL_UPDATE);
  CityWarLogic.skillUser(use);
}

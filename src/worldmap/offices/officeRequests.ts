import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { type Reply, Proto } from '../../proto/Proto';
import { copyOf } from '../../proto/codec';
import { CityData } from '../CityData';
import { OfficeAction } from '../seatRules';
import { noteHolders, updateSeat } from './officeHolders';
import { animatePay } from './officePay';
import { payTimeOf } from './waitingPay';

// Requests about offices, and their replies. An office is an official post in a city, which players win from each other. All
// requests are one message, `sendCityPosCommon`, with an `OfficeAction`. The server sends the same message when an office
// changes without a request.

/** Replies after which the waiting pay of the player may be different. */
const ACTIONS_CHANGING_PAY: readonly number[] = [
  OfficeAction.ALL,
  OfficeAction.OWN_CHANGED,
  OfficeAction.LEAVE,
  OfficeAction.COLLECT,
];

const { API } = Proto;
/** Owner of the listeners and timers in this file. */
const OWNER = {};

/**
 * Sends a request about offices; `type` is an `OfficeAction`. `index` is null if the request concerns no office, but
 * the player's heroes. While the offices are locked, nothing is sent. When the player reaches the level that unlocks
 * them, all offices are requested.
 */
export function sendCityPosCommon(type = 0, cityId = 0, index: number | null = 0, teams = ''): void {
  const areOfficesLocked = !FunctionManage.inst.IsOpen(FunctionManageIdx.MAP_OFFICER);
  if (areOfficesLocked) {
    GameEventManager.on(GameEventType.PLAYER_LV_UPDATE, OWNER, requestAllOffices);
    return;
  }
  GameEventManager.off(GameEventType.PLAYER_LV_UPDATE, OWNER, requestAllOffices);

  const office = index === null ? {} : { index };
  // A request is not sent again before its reply arrives. Looking at another office is another request.
  const onceKey = type === OfficeAction.LOOK ? `${type}:${cityId}:${index}` : type;
  Requests.send(API.ProtoCityPos_CityPosCommonReq, { type, cityId, ...office, teams }, { once: onceKey });
}

/** Called for each new level of the player while the offices are locked. */
function requestAllOffices(): void {
  sendCityPosCommon();
}

/** Handles the result of a request about offices, or a change that the server reports without a request. */
export function recvCityPosCommon(reply: Reply<'ProtoCityPos_CityPosCommonReq'>): void {
  const { inst } = CityData;
  const { type, cityId, index, playerInfo } = reply;
  inst.bInitInfo = true;
  switch (type) {
    case OfficeAction.ALL:
      inst.CitySimpleInfos = [...reply.cityInfos];
      inst.PlayerPosInfo = playerInfo ?? inst.PlayerPosInfo;
      noteHolders();
      break;
    case OfficeAction.SEAT_CHANGED:
    case OfficeAction.LOOK:
    case OfficeAction.OUTCOME:
      updateSeat(reply);
      if (type !== OfficeAction.SEAT_CHANGED) GameEventManager.event(GameEventType.OFFICER_BATTLE_RESULT, reply);
      break;
    case OfficeAction.OWN_CHANGED:
    case OfficeAction.REVIVE:
      inst.PlayerPosInfo = playerInfo ?? inst.PlayerPosInfo;
      break;
    case OfficeAction.LEAVE:
      inst.AllPlayerInfoMap.delete(CharData.playerUid);
      // The office now has other defenders.
      sendCityPosCommon(OfficeAction.LOOK, cityId, index);
      break;
    case OfficeAction.FAVOUR_CHANGED: {
      const city = inst.CitySimpleInfos[cityId - 1];
      if (city) inst.CitySimpleInfos[cityId - 1] = { ...copyOf(city), grace: reply.grace };
      GameEventManager.event(GameEventType.CITY_OFFICER_GRACE);
      break;
    }
    case OfficeAction.RISE: {
      const newRank = index;
      openPanel(PanelManageIdx.MAP_REPUTATION_UP, { oldLv: CharData.PosLv, newLv: newRank });
      CharData.PosLv = newRank;
      GameEventManager.event(GameEventType.CITY_OFFICER_LEVEL);
      break;
    }
    case OfficeAction.COLLECT:
      animatePay(reply.batResult);
      break;
    default:
  }
  if (ACTIONS_CHANGING_PAY.includes(type)) GameEventManager.event(GameEventType.CITY_COLLECTION_RES);
  IsShowCityCollectionRed();
  GameEventManager.eventMsg(API.ProtoCityPos_CityPosCommonReq, reply);
}

/** Schedules the red dot for the pay, because the server sends nothing when the pay is due. */
export function IsShowCityCollectionRed(): void {
  timer.clear(OWNER, IsShowCityCollectionRedEvent);
  const office = CityData.inst.getMyOfficerInfo();
  const now = CharData.time;
  if (!office || CityData.inst.isShowCollectionRed(now)) return;
  const secondsLeft = payTimeOf(office) - now;
  if (secondsLeft > 0) timer.once((secondsLeft + 1) * 1000, OWNER, IsShowCityCollectionRedEvent);
}

export function IsShowCityCollectionRedEvent(): void {
  GameEventManager.event(GameEventType.CITY_COLLECTION_RES);
}

/** Called when the player logs out. */
export function stopOffices(): void {
  timer.clearAll(OWNER);
  GameEventManager.offAllCaller(OWNER);
}

import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { num } from '../core/num';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { copyOf } from '../proto/codec';
import { showRewards } from '../ui/widgets/showRewards';
import { CityData } from './CityData';
import { OfficeAction } from './seatRules';
import type { CityRow } from './WMapCityClass';
import { noteHolders, updateSeat } from './offices/officeHolders';
import { animatePay } from './offices/officePay';

const { API } = Proto;

/** Replies after which the waiting pay of the player may be different. */
const ACTIONS_CHANGING_PAY: readonly number[] = [
  OfficeAction.ALL,
  OfficeAction.OWN_CHANGED,
  OfficeAction.LEAVE,
  OfficeAction.COLLECT,
];

/**
 * Sends requests about cities and their offices, and handles the replies. An office is an official post in a city, which
 * players win from each other. All requests about offices are one message, `sendCityPosCommon`, with an `OfficeAction`.
 */
export class CityLogic {
  static receiveLogin(): void {}

  static clearData(): void {
    timer.clearAll(CityLogic);
    GameEventManager.offAllCaller(CityLogic);
  }

  static sendGetAllCityInfo(): void {
    Requests.send(API.ProtoFaction_FactionGetAllCityInfoReq);
  }

  static recvGetAllCityInfo(reply: Reply<'ProtoFaction_FactionGetAllCityInfoReq'>): void {
    // From now on, the player is asked again before he uses a skill in a city war.
    GameLocalStorage.setJSON(SysGameConfig.GAME_STORAGE_CITY_WAR_SKILL_INFO, {});
    CityData.inst.init(reply, true);
    GameEventManager.event(GameEventType.CITY_UPDATE_ALL);
    GameEventManager.eventMsg(API.ProtoFaction_FactionGetAllCityInfoReq, reply);
  }

  static recvUpdateCityInfo({ info }: Reply<'ProtoFaction_FactionUpdateCityInfoReq'>): void {
    if (!info) return;
    CityData.inst.update(info);
    CityData.inst.CityIsAtt();
  }

  /**
   * Claims the reward for a city that a crusade (planned war of a legion) has freed. `first`: the city was freed for
   * the first time, which brings an additional reward.
   */
  static sendGetCityResetAward(cityId: number, first = false): void {
    Requests.send(API.ProtoFaction_FactionGetCityResetAwardReq, { cityId }, { once: cityId, context: first });
  }

  /** Shows the reward for a freed city that the player has just claimed. */
  static recvGetCityResetAward({ cityId }: Reply<'ProtoFaction_FactionGetCityResetAwardReq'>): void {
    const city = CityData.inst.getCityInfo(cityId);
    const row = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    if (!city || !row) return;
    city.m_rest.mapRewardUids.add(CharData.playerUid);
    // `sendGetCityResetAward` has stored this with the request.
    const isFirstLiberation = Requests.answered === true;
    const rewards = liberationRewards(row, isFirstLiberation);
    showRewards(rewards);
    GameEventManager.event(GameEventType.CITY_UPDATE, [cityId, rewards]);
  }

  static sendCityWarGetDefNpcNum(): void {
    Requests.send(API.ProtoCityWar_CityWarGetDefNpcNumReq);
  }

  /** Updates the number of troops in the garrisons, by city id. */
  static recvCityWarGetDefNpcNum({ npcs: garrisons }: Reply<'ProtoCityWar_CityWarGetDefNpcNumReq'>): void {
    for (const [id, troops] of Object.entries(garrisons)) {
      const city = CityData.inst.getCityInfo(id);
      if (city) city.m_defNum = troops;
    }
    GameEventManager.event(GameEventType.CITY_DEF_NUM_UPDATE);
  }

  // Offices: official posts that players hold in cities

  /**
   * Sends a request about offices; `type` is an `OfficeAction`. `index` is null if the request concerns no office, but
   * the player's heroes. While the offices are locked, nothing is sent. When the player reaches the level that unlocks
   * them, all offices are requested.
   */
  static sendCityPosCommon(this: void, type = 0, cityId = 0, index: number | null = 0, teams = ''): void {
    const areOfficesLocked = !FunctionManage.inst.IsOpen(FunctionManageIdx.MAP_OFFICER);
    const { requestAllOffices } = CityLogic;
    if (areOfficesLocked) {
      GameEventManager.on(GameEventType.PLAYER_LV_UPDATE, CityLogic, requestAllOffices);
      return;
    }
    GameEventManager.off(GameEventType.PLAYER_LV_UPDATE, CityLogic, requestAllOffices);

    const office = index === null ? {} : { index };
    // A request is not sent again before its reply arrives. Looking at another office is another request.
    const onceKey = type === OfficeAction.LOOK ? `${type}:${cityId}:${index}` : type;
    Requests.send(API.ProtoCityPos_CityPosCommonReq, { type, cityId, ...office, teams }, { once: onceKey });
  }

  /** Called for each new level of the player while the offices are locked. */
  private static requestAllOffices(this: void): void {
    CityLogic.sendCityPosCommon();
  }

  /** Handles the result of a request about offices, or a change that the server reports without a request. */
  static recvCityPosCommon(reply: Reply<'ProtoCityPos_CityPosCommonReq'>): void {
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
        CityLogic.sendCityPosCommon(OfficeAction.LOOK, cityId, index);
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
    CityLogic.IsShowCityCollectionRed();
    GameEventManager.eventMsg(API.ProtoCityPos_CityPosCommonReq, reply);
  }

  /** Schedules the red dot for the pay, because the server sends nothing when the pay is due. */
  static IsShowCityCollectionRed(): void {
    timer.clear(CityLogic, CityLogic.IsShowCityCollectionRedEvent);
    const office = CityData.inst.getMyOfficerInfo();
    const now = CharData.time;
    if (!office || CityData.inst.isShowCollectionRed(now)) return;
    const lastCollected = num(office.cityPosUnit.changeTime) / 1000;
    const secondsLeft = lastCollected + numberSetting(Setting.PAY_DAY) - now;
    if (secondsLeft > 0) timer.once((secondsLeft + 1) * 1000, CityLogic, CityLogic.IsShowCityCollectionRedEvent);
  }

  static IsShowCityCollectionRedEvent(this: void): void {
    GameEventManager.event(GameEventType.CITY_COLLECTION_RES);
  }
}

/**
 * Rewards for a freed city. A side city can be freed again and again by crusades (planned wars), and pays each time.
 * The first time, it also pays the reward that other cities pay.
 */
function liberationRewards(
  { id, award: rewardEachTime, rewards_first: firstReward }: CityRow,
  isFirst: boolean,
): string {
  if (CityData.isNormalCity(id)) return firstReward;
  return [rewardEachTime, isFirst ? firstReward : ''].filter(Boolean).join(',');
}

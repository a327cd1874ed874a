import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { CityData } from './CityData';
import type { CityRow } from './WMapCityClass';
import {
  stopOffices,
  IsShowCityCollectionRed,
  IsShowCityCollectionRedEvent,
  recvCityPosCommon,
  sendCityPosCommon,
} from './offices/officeRequests';

const { API } = Proto;

/** Sends requests about cities, and handles the replies. Those about the offices in cities are in `officeRequests.ts`. */
export class CityLogic {
  static readonly sendCityPosCommon = sendCityPosCommon;
  static readonly recvCityPosCommon = recvCityPosCommon;
  static readonly IsShowCityCollectionRed = IsShowCityCollectionRed;
  static readonly IsShowCityCollectionRedEvent = IsShowCityCollectionRedEvent;

  static receiveLogin(): void {}

  static clearData(): void {
    stopOffices();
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

import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Proto, type Reply } from '../proto/Proto';
import { showRewards } from '../ui/widgets/showRewards';
import { CityData } from './CityData';

const { API } = Proto;

/** Hears what happens to cities. */
export class CityLogic {
  static receiveLogin(): void {}

  static clearData(): void {}

  static recvGetAllCityInfo(reply: Reply<'ProtoFaction_FactionGetAllCityInfoReq'>): void {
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

  /** The reward for a city that a crusade has freed. */
  static sendGetCityResetAward(cityId: number, first = false): void {
    Requests.send(API.ProtoFaction_FactionGetCityResetAwardReq, { cityId }, { once: cityId, context: first });
  }

  static recvGetCityResetAward({ cityId }: Reply<'ProtoFaction_FactionGetCityResetAwardReq'>): void {
    const city = CityData.inst.getCityInfo(cityId);
    const row = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    if (!city || !row) return;
    city.m_rest.mapRewardUids.add(ManageBasis.CharData.playerUid);
    const isFirst = Requests.answered === true;
    const rewards = CityData.isNormalCity(cityId)
      ? row.rewards_first
      : [row.award, isFirst ? row.rewards_first : ''].filter(Boolean).join(',');
    showRewards(rewards);
    GameEventManager.event(GameEventType.CITY_UPDATE, [cityId, rewards]);
  }

  static sendCityWarGetDefNpcNum(): void {
    Requests.send(API.ProtoCityWar_CityWarGetDefNpcNumReq);
  }

  static recvCityWarGetDefNpcNum({ npcs }: Reply<'ProtoCityWar_CityWarGetDefNpcNumReq'>): void {
    for (const [id, count] of Object.entries(npcs)) {
      const city = CityData.inst.getCityInfo(id);
      if (city) city.m_defNum = count;
    }
    GameEventManager.event(GameEventType.CITY_DEF_NUM_UPDATE);
  }

  static sendCityPosCommon(_type: number, _param = ''): void {}
}

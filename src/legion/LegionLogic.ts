import { HeroCityWarState } from '../citywar/HeroCityWarState';
import { HeroState } from '../citywar/HeroState';
import { PlayerGroupsData } from '../citywar/PlayerGroupsData';
import { PlayerGroupsLogic } from '../citywar/PlayerGroupsLogic';
import { GameDataConfig } from '../core/GameDataConfig';
import { Requests } from '../core/Requests';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import type { UiComponent } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { LegionData } from './LegionData';

const { API } = Proto;

export class LegionLogic {
  /** Rewards without what only members of a legion can use. */
  static screenRewardByLegion(rewards: string): string {
    if (LegionData.isHaveLegion()) return rewards;
    const [fixed, ...choices] = rewards.split('|');
    const isOfLegion = (entry: string) => {
      const [type, id] = entry.split(':').map(Number);
      if (type !== GameDataConfig.COST_TYPE_ITEM) return false;
      return TemplateReader.getTemplateById(TemplateReader.ITEM, id)?.type === GameDataConfig.ITEM_TYPE_LEGION;
    };
    const kept = splitList(fixed).filter((entry) => !isOfLegion(entry));
    return [kept.join(','), ...choices].join('|');
  }

  static receiveLogin(): void {}

  static clearData(): void {}

  static sendGetAllLegionInfo(): void {}

  static sendTaskGetCityWar(): void {}

  static getTFShowBubbleState(_crusade?: { cityID: number }): number {
    return 0;
  }

  static isShowRedDot(): boolean {
    return false;
  }

  static isTFShowRedDot(): boolean {
    return false;
  }

  static isHarvestShowRedDot(): boolean {
    return false;
  }

  static sendGetMember(): void {}

  static sendFactionCrusadeCityGetCrusadeCityInfo(): void {}

  static sendActivetGetGiftNewInfo(): void {}

  static sendGetFactionMission(): void {}

  static sendGetPersonMissionInfo(): void {}

  static sendGetPrestigeInfo(): void {}

  static sendGetMaxPowerFactionLeader(): void {}

  /** How many cities each legion holds, by uid. */
  static getLegionCityInfo(): ReadonlyMap<number, number> {
    return new Map();
  }

  static formatLegionFlagName(name: string, flag = ''): string {
    return flag ? `[${flag}]${name}` : name;
  }

  static updateLeginFlag(_component: UiComponent, _flag: string, _onMap = false, _legionUid = 0): void {}

  static sendUpdateInfo(): void {}

  static sendGetLegionList(): void {}

  /** Calls the legion to a city, or calls it off with 0. */
  static sendFire({ cityID, fire }: { cityID: number; fire: number }): void {
    Requests.send(API.ProtoFaction_FactionFireOnCityReq, { cityId: cityID, fireOrNot: fire }, { once: cityID });
  }

  // The barracks

  static sendBarracksDispatch(groupUid: number, heroUid: readonly number[] = []): void {
    const group = PlayerGroupsData.inst.getGroupsByUID(groupUid);
    if (group?.nState === HeroState.NORMAL && group.nStateSecond !== HeroCityWarState.NORMAL)
      PlayerGroupsLogic.sendGroupsStatusReq(groupUid, HeroCityWarState.NORMAL);
    Requests.send(API.ProtoFaction_FactionAssembleArmyReq, { groupUid, heroUid: [...heroUid] }, { once: groupUid });
  }

  static sendBarracksDelete(armyUid: number): void {
    Requests.send(API.ProtoFaction_FactionBarracksDeleteReq, { armyUid }, { once: armyUid });
  }
}

import { BattleType } from '../core/BattleType';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameDataConfig } from '../core/GameDataConfig';
import { currentGuideStep, guideDone, thenGuideDone } from '../core/guide';
import { cityName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Requests } from '../core/Requests';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import { Proto, type Reply } from '../proto/Proto';
import { copyOf } from '../proto/codec';
import type { ObtainItemSwapData1 } from '../ui/widgets/ObtainItemSwapData1';
import { showRewards } from '../ui/widgets/showRewards';
import { starTiers } from './WMapCityClass';
import { WorldMapData } from './WorldMapData';

const { API } = Proto;
/** Value used instead of the index of a reward box: all boxes of the city for which the player has enough stars. */
export const ALL_STAR_BOXES = -1;
/** Delay after a visit before the tutorial continues. */
const MS_BEFORE_NEXT_STEP = 300;
const CITY_HAS_NEW_OWNER_TEXT = 501065;

type Visit = { cityId: number; visitnum: number };
/** Further parameters for the window with the results of sweeps, by the number of sweeps. */
type SweepResult = (sweeps: number) => Partial<ObtainItemSwapData1>;

/**
 * Sends requests about the campaign, and handles the replies: `recv…` handles the reply to the `send…` with the same name.
 * In the campaign, the player clears the cities one after another. In a cleared city he can visit its hero for his souls,
 * and sweep stages (repeat them without a battle).
 */
export class WorldMapLogic {
  static receiveLogin(): void {
    GameEventManager.on(GameEventType.EVERY_DAY_RESET, WorldMapLogic, WorldMapLogic.sendGetInstInfo);
  }

  static clearData(): void {
    GameEventManager.off(GameEventType.EVERY_DAY_RESET, WorldMapLogic, WorldMapLogic.sendGetInstInfo);
  }

  /** Requests the player's progress in all cities. The visits that he has left change with each new day. */
  static sendGetInstInfo(): void {
    Requests.send(API.ProtoInstance_InstanceGetInstInfoReq);
  }

  static recvGetInstInfo(reply: Reply<'ProtoInstance_InstanceGetInstInfoReq'>): void {
    WorldMapData.initData(reply);
    GameEventManager.eventMsg(API.ProtoInstance_InstanceGetInstInfoReq, reply);
  }

  /** Visits the hero of a city `visitnum` times. */
  static sendVisit(cityId: number, visitnum: number): void {
    const visit: Visit = { cityId, visitnum };
    Requests.send(API.ProtoInstance_InstanceVisitReq, visit, { guide: currentGuideStep(), once: true, context: visit });
  }

  /** Shows the hero's souls that the player got for visits. An open window of the hero lets them fly to his bag. */
  static recvVisit(reply: Reply<'ProtoInstance_InstanceVisitReq'>): void {
    // The reply does not name the city, so the city is taken from the request.
    if (!Requests.answered) return;
    const { cityId, visitnum: newVisits } = Requests.answered as Visit;
    const city = WorldMapData.WCityDataS.get(cityId);
    const { visitnum: visitsToday, freenum: freeVisitsToday } = reply;
    city?.setAlreadyBaifangTimes(visitsToday);
    city?.setAlreadyBaifangFreeTimes(freeVisitsToday);
    const hero = TemplateReader.getTemplateById(TemplateReader.CITY, cityId)?.heroId;
    const soul = TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.needSoul;
    const result = { ...copyOf(reply), requestVisitNum: newVisits };
    // True if the window of the hero has received the result.
    const isWindowOpen = GameEventManager.eventMsg(API.ProtoInstance_InstanceVisitReq, result);
    if (!isWindowOpen) showRewards(`${GameDataConfig.COST_TYPE_ITEM}:${soul}:${newVisits}`);
    if (SysGameConfig.GUIDE_ONGOING) timer.once(MS_BEFORE_NEXT_STEP, WorldMapLogic, guideDone);
  }

  /** Requests by how many players of the server each of these cities has been cleared. `cityIds`: ids with commas. */
  static sendGetCrossNum(cityIds: string): void {
    Requests.send(API.ProtoInstance_InstanceGetCrossNumReq, { cityIds: cityIds.split(',').map(Number) });
  }

  static recvGetCrossNum(reply: Reply<'ProtoInstance_InstanceGetCrossNumReq'>): void {
    GameEventManager.eventMsg(API.ProtoInstance_InstanceGetCrossNumReq, reply);
  }

  /**
   * Sweeps a stage (repeats it without a battle) `num` times. `itemInfo`: "item:count", if the sweeps end as soon as they
   * have brought so many items; otherwise empty. `result` returns further parameters for the window with the results, by
   * the number of sweeps.
   */
  static sendMopupInst(instId: number, num: number, itemInfo: string, result: SweepResult): void {
    const body = { instId, num, itemInfo };
    Requests.send(API.ProtoInstance_InstanceMopupInstReq, body, { once: true, context: result });
  }

  /** The rewards are shown even if the player has closed the window that sent the request. */
  static recvMopupInst(reply: Reply<'ProtoInstance_InstanceMopupInstReq'>): void {
    GameEventManager.eventMsg(API.ProtoInstance_InstanceMopupInstReq, reply);
    const { dropStr: data } = reply;
    const result = Requests.answered as SweepResult | undefined;
    openPanel(PanelManageIdx.COMMON_OBTAIN_SWAP, { data, textID: Text.SWEEP_NUMBER, ...result?.(data.length) });
  }

  /** Claims the reward box with index `pos` for the stars of a city, or `ALL_STAR_BOXES`. */
  static sendInstanceGetStarReward(cityId: number, pos: number): void {
    Requests.send(
      API.ProtoInstance_InstanceGetStarRewardReq,
      { cityId, pos },
      { guide: currentGuideStep(), once: true },
    );
  }

  static recvInstanceGetStarReward(reply: Reply<'ProtoInstance_InstanceGetStarRewardReq'>): void {
    const city = WorldMapData.WCityDataS.get(reply.cityId);
    if (city && reply.pos === ALL_STAR_BOXES)
      starTiers(city.CityTm).forEach((box, index) => box.stars <= city.commStarAll && city.markClaimed(index));
    else city?.markClaimed(reply.pos);
    WorldMapLogic.showReward(reply.reward);
    GameEventManager.eventMsg(API.ProtoInstance_InstanceGetStarRewardReq, reply);
  }

  /** Claims a milestone: the reward for clearing all cities up to this one. */
  static sendInstanceGetStepReward(cityId: number): void {
    Requests.send(API.ProtoInstance_InstanceGetStepRewardReq, { cityId }, { guide: currentGuideStep(), once: true });
  }

  static recvInstanceGetStepReward(reply: Reply<'ProtoInstance_InstanceGetStepRewardReq'>): void {
    const city = WorldMapData.WCityDataS.get(reply.cityId);
    if (city) city.stepReward = true;
    if (reply.reward) WorldMapLogic.showReward(reply.reward);
    GameEventManager.eventMsg(API.ProtoInstance_InstanceGetStepRewardReq, reply);
  }

  private static showReward(reward: string): void {
    showRewards(reward, {}, thenGuideDone());
  }

  /** Stores the stars that the player has won in a stage of a city, or in a stage against the hero of a city. */
  static recvInstBattle(reply: Reply<'ProtoCampaign_CampaignBattleCallBackReq'>): void {
    const isCityStage = reply.type === BattleType.COMBAT_TYPE_ZX;
    const isHeroStage = reply.type === BattleType.COMBAT_TYPE_YXZ;
    if (isCityStage) {
      WorldMapData.setMapCityInstStar(reply.instId, reply.star);
      GameEventManager.event(GameEventType.WORLDMAP_CITY_MAINLINE_Battle, [reply]);
    } else if (isHeroStage) {
      WorldMapData.setMapHeroFighting(reply.instId, reply.star);
      GameEventManager.event(GameEventType.WPRLDMAP_HERO_FIGHTING, [reply]);
    }
  }

  /** Reports that a tool for developers has given a city to another owner. */
  static recvChangeCityOwner(reply: { cityId?: number }): void {
    prompt(TemplateReader.getLanguageById(CITY_HAS_NEW_OWNER_TEXT) + cityName(reply.cityId ?? 0));
  }
}

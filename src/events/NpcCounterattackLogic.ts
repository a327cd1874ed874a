import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { TemplateReader } from '../core/TemplateReader';
import { CharData } from '../player/CharData';
import type { Reply } from '../proto/Proto';
import { CityData } from '../worldmap/CityData';
import { NpcCounterattackInfo, NpcCounterattackResourceData } from './counterattack/NpcCounterattackInfo';
import { ResetShow } from './cityReset/ResetShow';
import { GodHeroLogic } from './GodHeroLogic';
import { Legends } from './godHeroRules';

// In the counterattack, armies of computer players attack the cities of the legions in several rounds. At the end of
// the event, the world is reset: the legions lose their cities, and the server gets a higher level.
//
// `recvCityWarGetActInfoResp` receives the progress of the event, and notices a reset.

/** Whether a legion must declare war before it can attack cities of this grade. */
export const needsDeclaration = (grade: number | undefined): boolean =>
  grade === CityData.CITY_TYPE_3 || grade === CityData.CITY_TYPE_4;

const NO_ROUND = -1;
const SERVER_LEVEL_TYPE = 2;
/** Value of `oldresetTimes` until the server has sent the number of resets after a login. */
const UNKNOWN_RESETS = -1;

/** The counterattack of the computer players. */
export class NpcCounterattackLogic {
  private static _inst: NpcCounterattackLogic | null = null;

  static get inst(): NpcCounterattackLogic {
    return (NpcCounterattackLogic._inst ??= new NpcCounterattackLogic());
  }

  readonly m_sInfo = new NpcCounterattackInfo();
  readonly m_sResource = new NpcCounterattackResourceData();
  /** Number of the round for which the page of the event has opened by itself (`CounterattackPopUp`). */
  m_nPopPanelRound = NO_ROUND;
  /** Whether the server has sent data about the event since the login. */
  m_isShow = false;

  receiveLogin(): void {}

  /**
   * Stores the progress of the counterattack. If its end has just reset the world (legions lose their cities), shows the
   * animation of the reset.
   */
  static recvCityWarGetActInfoResp({ cityWarInfo, actRet }: Reply<'ProtoCityWar_CityWarGetActInfoReq'>): void {
    const { inst } = NpcCounterattackLogic;
    // The event is known from now on, so its page can be shown.
    inst.m_isShow = true;
    inst.m_sInfo.init(cityWarInfo);
    inst.m_sResource.init(actRet);
    const { resetTimes } = inst.m_sInfo;
    const { oldresetTimes: previousResets } = CharData;
    const wasWorldReset = previousResets !== UNKNOWN_RESETS && previousResets !== resetTimes;
    NpcCounterattackLogic.storeResets(resetTimes);
    GameEventManager.event(GameEventType.NPC_COUNTERATTACK_UPDATE);
    if (wasWorldReset) {
      ResetShow.beginWhenFree();
      // The server level is shown beside the player's picture.
      GameEventManager.event(GameEventType.PLAYER_HEAD_UPDATE);
    }
    // The first reset ends the server missions, to which these legendary heroes belong.
    const areServerMissionsRunning = !resetTimes;
    if (areServerMissionsRunning) GodHeroLogic.sendHeroAttackResetReq(Legends.MISSION);
  }

  /** Stores how often the world was reset, and the server's level, which rises with each reset. */
  private static storeResets(resets: number): void {
    CharData.oldresetTimes = resets;
    const levels = NpcCounterattackLogic.getServerLvAry();
    const serverLevel = levels[Math.min(resets, levels.length - 1)]?.minLv;
    if (serverLevel !== undefined) CharData.severLv = serverLevel;
  }

  clearData(): void {
    this.endEvent();
    this.m_sInfo.init();
  }

  /** Clears the data at the end of the event. `resetTimes` is kept. */
  endEvent(): void {
    const { resetTimes } = this.m_sInfo;
    this.m_nPopPanelRound = NO_ROUND;
    this.m_isShow = false;
    Object.assign(this.m_sInfo.init(), { resetTimes, isEnd: true });
    this.m_sResource.init();
  }

  /** Whether the first counterattack is still running. Until it ends, there is no war for the throne. */
  isBeforeThrone(): boolean {
    const { isEnd, resetTimes } = this.m_sInfo;
    return this.m_isShow && !isEnd && !resetTimes;
  }

  /** Whether the event is announced or running, so that its page can be shown. */
  isStart(): boolean {
    const { isEnd, endTime } = this.m_sInfo;
    return this.m_isShow && !(isEnd && CharData.time >= endTime);
  }

  /**
   * Number of ordinary cities that computer players do not hold. With too few of them, the counterattack does not begin.
   * Cities that can only be attacked after a declaration of war do not count.
   */
  static getHeldCityNum(): number {
    const cities = [...CityData.inst.m_mapCity.values()];
    return cities.filter(
      (city) =>
        CityData.isNormalCity(city.m_nCityID) && !city.isNpcCity() && !needsDeclaration(city.m_temCity?.cityType),
    ).length;
  }

  /**
   * Table rows of the server levels. The server gets the next level with each reset of the world (legions lose their
   * cities).
   */
  static getServerLvAry() {
    return TemplateReader.getTemplateArray(TemplateReader.WORLD_EXP_RATE)
      .filter(({ type }) => type === SERVER_LEVEL_TYPE)
      .sort((a, b) => a.id - b.id);
  }
}

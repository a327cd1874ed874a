import { CityWarLogic } from '../../citywar/CityWarLogic';
import { CityRankCom } from '../../citywar/war/CityRankCom';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { timer } from '../../engine/Timers';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { CityState, WarType } from '../../worldmap/cityRules';
import { CityData } from '../../worldmap/CityData';

const MS_BETWEEN_REQUESTS = 5000;

/** Ranking of the players by the number of computer players' groups that they have defeated. */
export class NpcAtkRank extends QF_Window<'AcEvent/com_rank'> {
  private readonly ranking: CityRankCom;

  constructor() {
    super('AcEvent/com_rank');
    this.ranking = CityRankCom.create(this.view);
  }

  /** The server sends the ranking only on request, so it is requested every few seconds. */
  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    CityWarLogic.cityWarAtkNpcRankReq();
    timer.loop(MS_BETWEEN_REQUESTS, this, this.timerReq);
    GameEventManager.onMsg(Proto.API.ProtoCityWar_CityWarAtkNpcRankReq, this, this.updateData);
    GameEventManager.on(GameEventType.CITY_UPDATE, this, this.cityUpData);
    this.updateData();
    return true;
  }

  timerReq(): void {
    CityWarLogic.cityWarAtkNpcRankReq();
  }

  updateData(data = CityWarLogic.cityWarRank): void {
    if (data) this.ranking.refresh(data);
    else this.ranking.beginAtk();
  }

  /** Updates the ranking when a computer player attacks a city. */
  cityUpData(): void {
    const isCityAttacked = [...CityData.inst.m_mapCity.values()].some(
      ({ m_nWarType, m_nState }) => m_nWarType === WarType.NPC && m_nState === CityState.FOUGHT_FOR,
    );
    if (isCityAttacked) CityWarLogic.cityWarAtkNpcRankReq(true);
  }
}

import { ManageBasis } from '../../core/ManageBasis';
import { Proto } from '../../proto/Proto';
import { GameEventManager } from '../../core/GameEventManager';
import { MarchKind, MarchStatus } from '../rules';
import type { MarchRecord } from './MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { copyOf } from '../../proto/codec';
import { timer } from '../../engine/Timers';

// The server sends a message when a march begins a battle, but none when certain marches continue afterwards: escorts
// (carts with goods) on the treasure map, and the march that carries the grail in the king war. Here they continue some
// seconds later.

const { API } = Proto;
const MS_UNTIL_MARCH_RESUMES = 3000;

/** Record of the latest battle after which a march continues, by key of the march. */
const lastBattles = new Map<string, MarchRecord>();

/** Called for each record of a single march. If the march has begun a battle, it may continue afterwards without a message. */
export function resumeAfterBattle(record: MarchRecord, variant: number): void {
  const { heroUidStr: key, marchingStatus } = record;
  const march = ResouMapData.getMarchingDataByUid(key, variant);
  if (marchingStatus !== MarchStatus.FIGHTS || !march) return;
  const isKingWar = variant > 0;
  const carriesGrail = record.holyGrailId > 0 || march.holyGrailId > 0;
  const continues = isKingWar ? carriesGrail : march.marchingType === MarchKind.ESCORT;
  if (!continues) {
    // If the march has just lost the grail, it must not continue after an earlier battle either.
    lastBattles.delete(key);
    return;
  }

  lastBattles.set(key, record);
  const resume = () => {
    // The march may have fought again meanwhile, which has replaced or deleted this record.
    const isLastBattle = lastBattles.get(key) === record;
    if (!isLastBattle) return;
    lastBattles.delete(key);
    const isStillFighting = ResouMapData.getMarchingDataByUid(key, variant)?.status === MarchStatus.FIGHTS;
    if (!isStillFighting) return;
    // The won items are left out, because they were already shown during the fight.
    const moving = { ...copyOf(record), marchingStatus: MarchStatus.MOVES, factionKingAchieveItemStr: '' };
    ResouMapData.setMarchingData([moving], variant);
    // The same event as after a message of the server.
    GameEventManager.eventMsg(API.ProtoQinHuangTreasure_TreasureReturnMarchRouteStatusReq);
  };
  timer.once(MS_UNTIL_MARCH_RESUMES, ManageBasis.classes.ResouMapLogic, resume, [], false);
}

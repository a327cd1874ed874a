import { cellKey } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { KING_WAR, SECOND_WAR, TREASURE } from './land';
import { type March, Status } from './March';
import { MarchCard, showCard } from './marchCards';
import { holdersOn, marchesOn } from './marches';
import { areEnemies } from './marchSteps';

const ALARMS = {
  [TREASURE]: 'ProtoQinHuangTreasure_TreasureReturnAlarmReq',
  [KING_WAR]: 'ProtoFactionKing_FactionKingReturnAlarmReq',
  [SECOND_WAR]: 'ProtoFactionKing_FactionKingReturnAlarmReq',
} as const;

/** The marches whose owners have received an alarm, by map and uid of the owner. */
const warnedMarches = new WeakMap<GameServer, Record<number, ReadonlyMap<number, March>>>();

/** Warns players whose marches are about to be attacked, and notifies them when the danger is over. */
export function sendAlarms(server: GameServer, map: keyof typeof ALARMS): void {
  const marches = marchesOn(server, map);
  const holders = holdersOn(server, map);
  const warned = warnedMarches.get(server) ?? {};
  warnedMarches.set(server, warned);
  const before = warned[map] ?? new Map();
  const threatened = (warned[map] = new Map<number, March>());
  for (const march of Object.values(marches)) {
    if (march.status !== Status.MOVES) continue;
    const target = march.follows ? marches[march.follows] : holders.get(cellKey(march.target.x, march.target.y));
    if (target && areEnemies(march, target) && target.coverUntil <= server.now)
      threatened.set(target.leader.uid, target);
  }
  // In the king war (the evening battle on maps of its own) no notice appears on the player's screen, because marches
  // are attacked there all the time.
  for (const [uid, march] of map === TREASURE ? threatened : [])
    if (!before.has(uid)) showCard(server, march, MarchCard.ATTACKED);
  for (const line of server.everyone) {
    const uid = line.player?.uid ?? 0;
    if (threatened.has(uid) !== before.has(uid)) line.push(ALARMS[map], { alarmStatus: threatened.has(uid) });
  }
}

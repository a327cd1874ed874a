import { cellKey } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { KING_WAR, SECOND_WAR, TREASURE } from './land';
import type { March } from './March';
import { MarchStatus } from '../../src/fieldmap/rules';
import { MarchCard, showCard } from './marchCards';
import { holdersOn, marchesOn } from './marches';
import { areEnemies } from './encounters';

// Alarms: players learn that an enemy march is on its way to one of theirs, and when the danger is over

const ALARMS = {
  [TREASURE]: 'ProtoQinHuangTreasure_TreasureReturnAlarmReq',
  [KING_WAR]: 'ProtoFactionKing_FactionKingReturnAlarmReq',
  [SECOND_WAR]: 'ProtoFactionKing_FactionKingReturnAlarmReq',
} as const;

/** Threatened marches by the uid of their owner. A player with several has one entry. */
type Threatened = ReadonlyMap<number, March>;

/** The marches whose owners have received an alarm, by map. */
const warnedMarches = new WeakMap<GameServer, Record<number, Threatened>>();

/**
 * Warns players whose marches are about to be attacked, and notifies them when the danger is over. Called every second.
 */
export function sendAlarms(server: GameServer, map: keyof typeof ALARMS): void {
  const warned = warnedMarches.get(server) ?? {};
  warnedMarches.set(server, warned);
  const threatenedBefore: Threatened = warned[map] ?? new Map();
  const threatened = threatenedMarches(server, map);
  warned[map] = threatened;

  // Players who were not threatened a second ago get a notice on their screen. In the king war (the evening battle on
  // maps of its own) no notice appears, because marches are attacked there all the time.
  const isKingWar = map !== TREASURE;
  if (!isKingWar)
    for (const [uid, march] of threatened) if (!threatenedBefore.has(uid)) showCard(server, march, MarchCard.ATTACKED);

  for (const connection of server.everyone) {
    const uid = connection.player?.uid ?? 0;
    const isThreatened = threatened.has(uid);
    const hasChanged = isThreatened !== threatenedBefore.has(uid);
    if (hasChanged) connection.push(ALARMS[map], { alarmStatus: isThreatened });
  }
}

/** The marches on a map to which an enemy march is on its way. */
function threatenedMarches(server: GameServer, map: number): Threatened {
  const marches = marchesOn(server, map);
  const standingMarches = holdersOn(server, map);
  const threatened = new Map<number, March>();
  for (const march of Object.values(marches)) {
    if (march.status !== MarchStatus.MOVES) continue;
    const { follows: pursued, target: cell } = march;
    const target = pursued ? marches[pursued] : standingMarches.get(cellKey(cell.x, cell.y));
    const willAttack = target && areEnemies(march, target) && target.coverUntil <= server.now;
    if (willAttack) threatened.set(target.leader.uid, target);
  }
  return threatened;
}

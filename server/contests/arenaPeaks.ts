import { HOUR } from '../../src/core/day';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { laddersOf } from './ladder';
import { heroInfo } from '../battle/contestants';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { ATTACK, DEFENCE, shownPower } from './arenaRecords';

// Peak battles: those for the first places of each arena stage. Every player can watch the latest ones. Battles between
// computer players are usually not simulated, but from time to time one is, so that there is something to watch.

/** A battle in the arena that has just been fought. */
export interface Fight {
  attacker: Player;
  defender: Player;
  isWon: boolean;
  reportId: number;
}

type Peak = Init<Messages['ProtoCampaign.PeakWarReport']>;

const peaks = (server: GameServer) => server.world.slice<Record<string, Peak[]>>('arenaPeaks', () => ({}));

/** Battles for the places 1 to `PEAK_PLACES` of the ranking are saved as peak battles, which every player can watch. */
export const PEAK_PLACES = 3;
const MAX_PEAK_BATTLES = 20;

/** Saves a battle for one of the first places, so that every player can watch it. Only the latest ones are kept. */
export function savePeakBattle(
  server: GameServer,
  stage: number,
  { attacker, defender, isWon, reportId }: Fight,
  placesBefore: { attacker: number; defender: number },
): void {
  const peakBattles = (peaks(server)[stage] ??= []);
  peakBattles.push({
    attackName: profileOf(attacker).name,
    defenseName: profileOf(defender).name,
    result: isWon,
    reportId,
    attackHeroInfo: heroInfo(attacker, ATTACK),
    defenseHeroInfo: heroInfo(defender, DEFENCE),
    attackPower: shownPower(attacker, ATTACK),
    defensePower: shownPower(defender),
    battTime: Math.floor(server.now * 1000),
    attackRanking: placesBefore.attacker,
    defenseRanking: placesBefore.defender,
    attackPlayerUid: attacker.uid,
    defensePlayerUid: defender.uid,
  });
  peakBattles.splice(0, peakBattles.length - MAX_PEAK_BATTLES);
}

const SECONDS_BETWEEN_PEAK_BATTLES = 8 * HOUR;

/**
 * Whether to simulate a battle between two computer players and save it as a peak battle. This is done for the best
 * places, if players take part in the arena and the last peak battle is long enough ago.
 */
export function isPeakBattleDue(server: GameServer, stage: number, place: number): boolean {
  if (place > PEAK_PLACES) return false;
  const hasPlayers = laddersOf(server).some(({ places: uids }) => uids.some((uid) => !isComputerPlayer(uid)));
  const lastPeakBattle = Number(peaks(server)[stage]?.at(-1)?.battTime ?? 0) / 1000;
  return hasPlayers && lastPeakBattle < server.now - SECONDS_BETWEEN_PEAK_BATTLES;
}

on('ProtoCampaign_CampaignPeakWarReportReq', (_request, { server }) => ({
  mapPeakWarReports: Object.fromEntries(
    Object.entries(peaks(server)).map(([stage, peakWarReports]) => [stage, { peakWarReports }]),
  ),
}));

import { GameDataConfig } from '../../src/core/GameDataConfig';
import { climbReward, LAST_PLACE, UNRANKED } from '../../src/pvp/arena/arenaRules';
import { addReport, climberOf } from './climber';
import { placeOf, restoreLostPlace, takePlace } from './ladder';
import { attributesOf, LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { give } from '../player/rewards';
import { Work, countSeasonWork } from '../season/rivalry';
import { table } from '../core/tables';
import { type Fight, PEAK_PLACES, savePeakBattle } from './arenaPeaks';
import { ATTACK } from './arenaRecords';

// What a battle in the arena changes: the places of both players, their reports, and the gold for a better place.

/**
 * Applies the result of a battle: swaps the places, adds a report for each player, offers a beaten defender revenge,
 * and saves a battle for one of the first places as a peak battle. Returns the attacker's place before and after.
 */
export function applyResult(server: GameServer, fight: Fight): [before: number, after: number] {
  const { attacker, defender, isWon } = fight;
  const { stage } = climberOf(attacker);
  const placeNow = (player: Player) => placeOf(server, stage, player.uid) || UNRANKED;
  const placesBefore = { attacker: placeNow(attacker), defender: placeNow(defender) };
  if (isWon) {
    takePlace(server, stage, attacker.uid, defender.uid);
    countSeasonWork(server, attacker.uid, Work.ARENA);
  }

  const attackerPlace = placeNow(attacker);
  reportFight(server, fight, attacker, placesBefore.attacker - attackerPlace);
  reportFight(server, fight, defender, placesBefore.defender - placeNow(defender));
  if (isWon && !isComputerPlayer(defender.uid))
    changePlayer(server, defender, (context) => {
      const climber = climberOf(defender);
      climber.defeats++;
      climber.beatenBy = attacker.uid;
      context.push('ProtoCampaign_CampaignArenaDefeatReq', { defeat: climber.defeats });
    });

  if (placesBefore.defender <= PEAK_PLACES) savePeakBattle(server, stage, fight, placesBefore);
  return [placesBefore.attacker, attackerPlace];
}

/** Adds a fight to the reports of `player`, who is one of the two fighters. Computer players need no reports. */
function reportFight(server: GameServer, fight: Fight, player: Player, placesGained: number): void {
  if (isComputerPlayer(player.uid)) return;
  const isAttacker = player === fight.attacker;
  const opponent = isAttacker ? fight.defender : fight.attacker;
  climberOf(player).change = placesGained;
  addReport(player, {
    reUid: opponent.uid,
    oppositeName: profileOf(opponent).name,
    lv: attributesOf(opponent)[LEVEL],
    challengeValid: String(isAttacker),
    winValid: String(fight.isWon === isAttacker),
    rankChange: placesGained,
    battTime: Math.floor(server.now * 1000),
    reportId: fight.reportId,
    battleType: ATTACK,
  });
}

// Gold for better places

/**
 * Saves `place` if it is the player's best one in his stage so far, and returns the gold for the places gained. 1 is
 * the best place, and 0 means none. `wasUnranked`: the player had no place before this battle.
 */
export function recordBestPlace(player: Player, place: number, { wasUnranked = false } = {}): number {
  const climber = climberOf(player);
  const { stage, best: oldBest } = climber;
  const hasImproved = place > 0 && (!oldBest || place < oldBest);
  if (!hasImproved) return 0;
  const startPlace = Math.min(oldBest || LAST_PLACE, LAST_PLACE);
  // Entering the ranking of a higher stage counts as one place more.
  const entersHigherStage = wasUnranked && stage > 1;
  const gold = climbReward([...table('ARENAREWARD').values()], stage, startPlace, place, entersHigherStage);
  climber.best = place;
  return gold;
}

/** Returns the player's place, after paying him for places that he has gained because players above him have left. */
export function updatePlace(context: Context): number {
  const { server, player } = context;
  const { stage, best } = climberOf(player);
  const hasHadPlace = best > 0;
  // A player whom others have pushed off the end of a full ranking gets a place at its end again.
  if (hasHadPlace) restoreLostPlace(server, stage, player.uid);
  const place = placeOf(server, stage, player.uid);
  const gold = recordBestPlace(player, place);
  if (gold) give(context, inGold(gold));
  return place;
}

export const inGold = (gold: number) => `3:${GameDataConfig.RESOURCE_ID_GOLD}:${gold}`;

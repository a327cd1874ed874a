import { BattleType } from '../../src/core/BattleType';
import type { BattleSetup } from '../../src/battle/sim/types';
import { linesUp, placesOf, RESERVE } from '../../src/pve/tower/towerRules';
import { keepBattle } from '../battle/battleReports';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { existingPlayer } from '../core/Player';
import { strengthen } from '../battle/strengthen';
import {
  lowestLayer,
  eternalTowerOf,
  type Place,
  layerRow,
  occupantOf,
  type Occupant,
  teamOfOccupant,
  guardOf,
  guardTeam,
  layerBonuses,
} from './towerTeams';
import { conquerPlace } from './towerMoves';
import { teamRecord } from './towerRecords';
import { duelOf, siegeOf } from '../battle/battleSetup';
import { simulateBattle } from '../battle/battleResults';

// Battles for the places of the eternal tower. Both sides get the bonuses of their layer, and both players get a
// report.

export const TOWER_BATTLE = BattleType.COMBAT_TYPE_TOWER;

/** A team attacks a place. The battle is decided at once: the winner gets the place, and both players get a report. */
export function attack(server: GameServer, attacker: Occupant, place: Place): { setup: BattleSetup; isWon: boolean } {
  const setup = setUpBattle(server, attacker, place);
  const isWon = simulateBattle(setup).star > 0;
  const holder = occupantOf(server, place);
  const reportId = keepBattle(server, setup);

  addReport(server, attacker, {
    isAttacker: true,
    opponent: holder,
    isWon,
    layerChange: isWon ? LayerChange.GAINED : LayerChange.NONE,
    place,
    reportId,
  });
  if (holder)
    addReport(server, holder, {
      isAttacker: false,
      opponent: attacker,
      isWon: !isWon,
      layerChange: isWon ? LayerChange.LOST : LayerChange.NONE,
      place,
      reportId,
    });

  if (isWon) conquerPlace(server, attacker, place);
  return { setup, isWon };
}

/**
 * Prepares the battle of a team for a place, against the team that holds it or the tower's guards. Both sides get the
 * bonuses of their layer; an attacker from outside the tower has none.
 */
function setUpBattle(server: GameServer, attacker: Occupant, place: Place): BattleSetup {
  const { uid, index } = attacker;
  const player = existingPlayer(server, uid);
  const { heroes, layer: ownLayer } = teamOfOccupant(server, attacker);
  const holder = occupantOf(server, place);
  const rival = holder && server.playerByUid(holder.uid);
  const setup = rival
    ? duelOf(player, heroes, rival, teamOfOccupant(server, holder).heroes, TOWER_BATTLE, index)
    : siegeOf(player, heroes, guardTeam(place), TOWER_BATTLE, index);
  if (ownLayer !== RESERVE) strengthen(setup.atkInfos, layerBonuses(server, ownLayer));
  strengthen(setup.defInfos, layerBonuses(server, place.layer));
  return setup;
}

/**
 * Whether a team may attack a place. Lines lead from each place to some places of the layer above, and a team can
 * attack only these. From outside the tower it can attack any place in the lowest layer.
 */
export function canAttack(team: Place, target: Place): boolean {
  const targets = placesOf(layerRow(target.layer));
  if (team.layer === RESERVE)
    return target.layer === lowestLayer() && target.position >= 1 && target.position <= targets;
  const isLayerAbove = target.layer === team.layer - 1;
  const lines = linesUp(placesOf(layerRow(team.layer)), targets);
  return isLayerAbove && lines.some(({ from, to }) => from === team.position && to === target.position);
}

// Reports

/** A fight for a place, as one of the two players sees it. */
interface FightSide {
  isAttacker: boolean;
  /** The other player's team. Missing if the place was held by the tower's guards. */
  opponent: Occupant | undefined;
  isWon: boolean;
  layerChange: LayerChange;
  place: Place;
  /** Number of the saved battle, which the player can watch. */
  reportId: number;
}

/** Change of the layer in a battle report. With 0 the client's report names no layer. */
enum LayerChange {
  LOST = -1,
  NONE = 0,
  GAINED = 1,
}

const MOST_REPORTS = 30;

/** Adds a fight to a player's battle reports. Computer players read none. */
function addReport(server: GameServer, { uid, index }: Occupant, side: FightSide): void {
  if (isComputerPlayer(uid)) return;
  const { isAttacker, opponent, isWon, layerChange, place, reportId } = side;
  const { reports } = eternalTowerOf(existingPlayer(server, uid));
  const guards = guardOf(place);
  const rival = opponent
    ? teamRecord(server, opponent)
    : { playerUid: 0, name: guards.name, level: guardTeam(place).level, first: guards.icon, brief: '' };

  reports.push({
    reUid: Number(rival.playerUid),
    oppositeName: rival.name!,
    lv: rival.level!,
    icon: rival.first!,
    brief: rival.brief!,
    challengeValid: String(isAttacker),
    winValid: String(isWon),
    rankChange: layerChange,
    battTime: Math.floor(server.now * 1000),
    reportId,
    battleType: TOWER_BATTLE,
    layer: place.layer,
    index,
  });
  reports.splice(0, reports.length - MOST_REPORTS);
}

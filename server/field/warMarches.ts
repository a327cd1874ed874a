import { FightKind, Errand, MarchStatus, ElementType } from '../../src/fieldmap/rules';
import { cellCentre } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { changePlayer } from '../core/reach';
import { give } from '../player/rewards';
import { WAR_MAPS } from './land';
import { type March, Next, FULL_HEALTH } from './March';
import { marchesOf } from './marches';
import { saveMarch, showSpoils, removeMarch } from './marchUpdates';
import { changeWar, phases, warOf, contestOf } from './warState';
import { meetOthers } from './encounters';
import { FIGHT_SECONDS, hurt, luck, showFight, strengthOf, ALL_HEALTH } from './marchFights';
import { setMarchRules } from './marchRules';
import { scoreOf, addPoints, POINTS, rewardVictory } from './warScores';
import { thingAt, removeThing, spoilsOf, warMonsterPower, putUpGrail } from './warThings';
import { WarNotice, announce } from './warNews';
import { Contest } from '../core/warCalendar';
import { onMembers } from '../legion/membership';

// What marches do on the maps of the king war. `enterWar` puts a team into the start area of its side, and `sendInWar`
// sends it to a cell. When it gets there, `marchSteps` calls `arrive` of `RULES`: the team fights, takes what is on the
// cell, or waits. While it holds a beacon or bears the grail, `countSecond` adds points each second.
//
// After a fight, the team stands still for some seconds, in which clients show the fight (`showFight`). Then a winner
// continues: `arrive` is called again if it was at its target. A loser returns home, where `comeHome` lets it recover.

const RULES: Parameters<typeof setMarchRules>[1] = {
  /** A march has reached a cell: it fights for it, takes what is there, or waits, openly or in ambush. */
  arrive(server, march, now) {
    if (meetOthers(server, march, now)) return;
    const thing = thingAt(server, march.target, march.map);
    const waits = march.errand === Errand.AMBUSH ? MarchStatus.AMBUSHES : MarchStatus.STATIONED;
    if (!thing) saveMarch(server, march, stayAtTarget(march, waits, now));
    else if (thing.type === ElementType.MONSTER) hunt(server, march, thing, now);
    else beginToTake(server, march, thing.type, now);
  },

  /** A march has taken a chest or the grail, held a beacon until the fighting ended, or recovered at home. */
  finish(server, march, now) {
    const takenThing = march.status === MarchStatus.COLLECTS ? thingAt(server, march.target, march.map) : undefined;
    if (takenThing?.type === ElementType.WAR_CHEST) {
      takeChest(server, march, takenThing, now);
      return;
    }
    if (takenThing?.type === ElementType.WAR_GRAIL) {
      removeThing(server, march);
      march.grail = true;
      announce(server, march.map, WarNotice.GRAIL_TAKEN, march.leader.name);
    }
    const hasRecovered = march.status === MarchStatus.STATIONED;
    if (hasRecovered) for (const member of march.team) member.health = FULL_HEALTH;
    saveMarch(server, march, stayAtTarget(march, MarchStatus.STATIONED, now));
  },

  /** Called when a march has beaten another one. */
  beaten: rewardVictory,

  /** Defeated teams recover at home. */
  comeHome(server, march, now) {
    const recovery = stayAtTarget(march, MarchStatus.STATIONED, now, now + SECONDS_TO_RECOVER);
    saveMarch(server, march, { ...recovery, target: march.homeCell });
  },
};

for (const map of WAR_MAPS) setMarchRules(map, RULES);

// Each second

/**
 * Lets a waiting team take the thing on its cell, and adds the points that a team earns in this second for holding a
 * beacon or the grail.
 */
export function countSecond(server: GameServer, march: March): void {
  const thing = thingAt(server, march.target, march.map);
  const canBeTaken = thing && thing.type !== ElementType.MONSTER;
  if (canBeTaken && isWaiting(march)) beginToTake(server, march, thing.type, server.now);

  if (march.grail) addPoints(server, march, 'holyGrailScore', POINTS.grail);
  // A team that has just occupied the beacon already gets its first point.
  const holdsBeacon = march.status === MarchStatus.COLLECTS && thing?.type === ElementType.WAR_BEACON;
  if (holdsBeacon) addPoints(server, march, 'collectScore', POINTS.beacon);
}

/** Whether a team waits on a cell and can get a new task. A team with the grail stays, and a beaten one recovers. */
export const isWaiting = ({ status, until, grail }: March): boolean => {
  const isRecovering = until > 0;
  return status === MarchStatus.STATIONED && !isRecovering && !grail;
};

// Taking things and beating monsters

/** Seconds that a team needs to take a chest or the grail. */
const SECONDS_TO_TAKE = 10;

/**
 * A march begins to take a chest or the grail, or to hold a beacon until the fighting ends. Then `finish` is called.
 */
function beginToTake(server: GameServer, march: March, type: number, now: number): void {
  const isBeacon = type === ElementType.WAR_BEACON;
  const until = isBeacon ? phases(warOf(server)).fightEnds : now + SECONDS_TO_TAKE;
  // What is taken in each second, for clients: points of a beacon, or a part of the chest or the grail.
  const rate = isBeacon ? POINTS.beacon : 1 / SECONDS_TO_TAKE;
  saveMarch(server, march, { ...stayAtTarget(march, MarchStatus.COLLECTS, now, until), rate });
}

function takeChest(server: GameServer, march: March, chest: { type: number; lv: number }, now: number): void {
  removeThing(server, march);
  scoreOf(server, march).boxes++;
  addPoints(server, march, 'collectScore', POINTS.chest);
  announce(server, march.map, WarNotice.CHEST, march.leader.name);
  saveMarch(server, march, stayAtTarget(march, MarchStatus.STATIONED, now));
  giveReward(server, march, spoilsOf(chest));
}

/** Largest share of its health that a team loses when it beats a monster. */
const LARGEST_LOSS_AGAINST_MONSTER = 0.5;

/** A march fights the monster on its target cell. If it wins, it stays there; otherwise it returns home. */
function hunt(server: GameServer, march: March, monster: { type: number; lv: number }, now: number): void {
  const teamStrength = strengthOf(march) * luck();
  const monsterStrength = warMonsterPower(monster.lv);
  const won = teamStrength >= monsterStrength;
  const shownFight = { kind: FightKind.MONSTER, won, against: '' };
  if (!won) {
    hurt(server, march, ALL_HEALTH);
    showFight(server, march, now, shownFight, Next.GO_HOME);
    return;
  }
  hurt(server, march, (monsterStrength / teamStrength) * LARGEST_LOSS_AGAINST_MONSTER);
  addPoints(server, march, 'hunterScore', POINTS.hunt * monster.lv);
  const fightEnd = now + FIGHT_SECONDS;
  removeThing(server, march, fightEnd);
  showFight(server, march, now, shownFight, Next.CONTINUE);
  giveReward(server, march, spoilsOf(monster));
}

/**
 * Gives a march's owner a reward at once, and shows it above the march. `saveMarch` or `showFight` must be called
 * first: clients receive the reward with the update of the march that these create.
 */
function giveReward(server: GameServer, march: March, goods: string): void {
  const owner = server.playerByUid(march.leader.uid);
  if (owner) changePlayer(server, owner, (context) => give(context, goods));
  showSpoils(server, march, goods);
}

// Standing on a cell, and leaving the war

/** Seconds until a defeated team has recovered. */
const SECONDS_TO_RECOVER = 60;

/** Changes with which a march stands on its target cell. `until`: when that ends, in server seconds; 0 for no end. */
const stayAtTarget = (march: March, status: MarchStatus, now: number, until = 0): Partial<March> => {
  const { x, y } = march.target;
  return { status, at: cellCentre(x, y), way: [], since: now, until, fight: null };
};

onMembers({
  /**
   * The teams of a player who leaves his legion leave the war. In wars between servers he still fights for his server.
   */
  left(server, _legion, player) {
    if (contestOf(server) !== Contest.LEGIONS) return;
    for (const map of WAR_MAPS) {
      const marches = marchesOf(server, player, map);
      if (!marches.length) continue;
      for (const march of marches) {
        if (march.grail) putUpGrail(server, map);
        removeMarch(server, march);
      }
      const { teams } = changeWar(server, map);
      delete teams[player.uid];
    }
  },
});

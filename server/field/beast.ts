import { BossActivityID } from '../../src/events/boss/bossRules';
import { cellAt, cellCentre, type Point } from '../../src/fieldmap/grid';
import { BOSS_KEY, MarchKind, PER_10000, FightKind, Errand, MarchStatus } from '../../src/fieldmap/rules';
import { attributesOf, POWER } from '../player/attributes';
import { type BossFight, bossStateOf, fightOf, isBehind, isFought } from '../contests/bossFight';
import '../contests/bossCourse';
import { attackBoss, sendWinner } from '../contests/bossAttacks';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { heroesOf } from '../heroes/heroes';
import { anyComputerPlayer } from '../lords/computerPlayers';
import { UNMEASURED_HEALTH } from '../lords/presence';
import { changePlayer } from '../core/reach';
import { everySecond } from '../core/seconds';
import { existingRow } from '../core/tables';
import type { DeepReadonly } from '../core/Slices';
import { randomCell, TREASURE } from './land';
import { type March, Next, placeAt, FULL_HEALTH } from './March';
import { marchByKey } from './marches';
import { removeMarch, saveMarch } from './marchUpdates';
import { marchOfComputerPlayer } from './computerTeams';
import { hurt, showFight, strengthOf } from './marchFights';
import { chase, turnBack, walk } from './marchWays';
import { setMarchRules } from './marchRules';
import { leaveBeastsTreasure } from './beastsTreasure';
import { sendTreasures } from './treasureRecords';

// The beast is a world boss that moves about on the treasure map (`roam`). All players can attack it: `attackBeast` is
// called when a team has reached it. When it is beaten, its treasure remains.

/** Seconds between two attacks by computer players. */
const SECONDS_BETWEEN_ATTACKS = 15;
/** Seconds between two attacks by computer players when too few players attack. */
const SECONDS_BETWEEN_ATTACKS_WHEN_BEHIND = 5;

everySecond((server) => {
  const fight = fightOf(server);
  const beast = marchByKey(server, BOSS_KEY);
  if (!isOnMap(fight, server.now)) {
    if (beast) removeMarch(server, beast);
    return;
  }
  const pause = isBehind(fight, server.now) ? SECONDS_BETWEEN_ATTACKS_WHEN_BEHIND : SECONDS_BETWEEN_ATTACKS;
  if (!beast) releaseBeast(server, fight);
  else if (isFought(fight, server.now) && Math.floor(server.now) % pause === 0) sendComputerPlayer(server, beast);
});

/** Seconds for which the beast is on the map before it can be attacked. */
const SECONDS_BEFORE_FIGHT = 600;

/** Whether the beast should be on the map: from some minutes before the fight until the fight's end or its death. */
function isOnMap({ kind, start, end, killer, life }: DeepReadonly<BossFight>, now: number): boolean {
  const isBeastFight = kind === BossActivityID.RMAPBoss && life !== UNMEASURED_HEALTH;
  return isBeastFight && start > 0 && now > start - SECONDS_BEFORE_FIGHT && now < end && !killer;
}

const SPEED = 40;

/** Puts the beast (a world boss) on a random cell of the map, from where it begins to roam. */
function releaseBeast(server: GameServer, fight: DeepReadonly<BossFight>): void {
  const beast: March = {
    ...marchWithoutOwner(randomCell(), server.now),
    key: BOSS_KEY,
    power: fight.life,
    speed: SPEED,
    leader: { uid: 0, name: existingRow('HLBOSS', fight.boss).name, head: 0, server: 0, legion: 0, side: 0 },
    // Clients show the beast like a team with one hero.
    team: [{ uid: 1, id: fight.figure, level: 1, star: 1, rank: 1, quality: 5, troop: 0, health: healthLeft(fight) }],
    beast: { quality: fight.boss, leaves: fight.end },
  };
  roam(server, beast, server.now);
}

/** The values of a march that belongs to no player and has not done anything yet. */
const marchWithoutOwner = (cell: Point, now: number) => ({
  map: TREASURE,
  group: 0,
  figures: '0,0',
  status: MarchStatus.STATIONED,
  errand: Errand.GO,
  way: [],
  gone: 0,
  since: now,
  until: 0,
  setOut: now,
  at: cellCentre(cell.x, cell.y),
  target: cell,
  follows: '',
  homeCell: cell,
  rate: 0,
  load: 0,
  goods: '',
  coverUntil: 0,
  kills: 0,
  fight: null,
  grail: false,
  next: Next.CONTINUE,
});

/** How many random cells the beast tries to reach, and the seconds until it tries again if it can reach none. */
const TRIES = 40;
const SECONDS_TO_NEXT_TRY = 15;

/** Sends the beast to another random cell. Called whenever it has arrived somewhere. */
function roam(server: GameServer, beast: March, now: number): void {
  for (let i = 0; i < TRIES; i++) {
    const target = randomCell();
    if (walk(server, beast, cellCentre(target.x, target.y), now, { target, status: MarchStatus.MOVES })) return;
  }
  saveMarch(server, beast, {
    status: MarchStatus.STATIONED,
    at: placeAt(beast, now),
    until: now + SECONDS_TO_NEXT_TRY,
  });
}

/** Sends the team of a computer player after the beast, unless that team is already on the map. */
function sendComputerPlayer(server: GameServer, beast: March): void {
  const computerPlayer = anyComputerPlayer(server, Math.random);
  if (!computerPlayer || attributesOf(computerPlayer)[POWER] <= 0) return;
  const march = marchOfComputerPlayer(computerPlayer, server.now);
  if (march.team.length && !marchByKey(server, march.key)) chase(server, march, beast, server.now);
}

/** Share of its health that a team loses when it attacks the beast. */
const LOSS_AGAINST_BEAST = 0.6;

/** Called when a team reaches the beast: the team damages the beast and returns home wounded. */
function attackBeast(server: GameServer, attacker: March, beast: March, now: number): void {
  const owner = server.playerByUid(attacker.leader.uid);
  const fight = fightOf(server);
  const isFightOver = !isFought(fight, server.now);
  if (isFightOver || !owner) {
    turnBack(server, attacker, now);
    return;
  }
  damageBeast(server, attacker, owner);
  hurt(server, attacker, LOSS_AGAINST_BEAST);
  showFight(server, attacker, now, { kind: FightKind.MARCH, won: true, against: BOSS_KEY }, Next.GO_HOME);

  beast.team[0].health = healthLeft(fight);
  const isAlive = !fight.killer;
  if (isAlive) {
    saveMarch(server, beast);
    return;
  }
  const { x, y } = placeAt(beast, now);
  removeMarch(server, beast);
  leaveBeastsTreasure(server, existingRow('HLBOSS', fight.boss).killBox, cellAt(x, y));
  sendTreasures(server);
}

/** Additional power of a team for each buff (bonus) that its player has, in ten-thousandths. */
const POWER_PER_BUFF = 300;

/** Counts a team's attack in the fight against the boss, and sends its player the result. */
function damageBeast(server: GameServer, attacker: March, owner: Player): void {
  // Marches of computer players belong to no group. Only players can buy attack bonuses (`buffs`).
  const isOfPlayer = attacker.group > 0;
  const { buffs } = isOfPlayer ? bossStateOf(server, owner) : { buffs: 0 };
  const power = strengthOf(attacker) * (1 + (buffs * POWER_PER_BUFF) / PER_10000);
  const report = attackBoss(server, owner, heroesOf(owner)[attacker.team[0].uid], power);
  if (isOfPlayer)
    changePlayer(server, owner, (context) => {
      context.push('ProtoWorldBoss_WorldBossAttackReq', report);
      sendWinner(context, report);
    });
}

const healthLeft = ({ life, hurt: damage }: DeepReadonly<BossFight>): number => FULL_HEALTH * (1 - damage / life);

setMarchRules(MarchKind.BOSS, { arrive: roam, comeHome: roam, finish: roam, caught: attackBeast });

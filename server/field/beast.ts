import { BossActivityID } from '../../src/events/boss/bossRules';
import { cellAt, cellCentre } from '../../src/fieldmap/grid';
import { BOSS_KEY, MarchKind } from '../../src/fieldmap/rules';
import { attributesOf, POWER } from '../player/attributes';
import {
  type BossFight,
  bossStateOf,
  fightOf,
  isBehind,
  isFought,
  attackBoss,
  sendWinner,
} from '../contests/bossFight';
import type { GameServer } from '../core/GameServer';
import { heroesOf } from '../heroes/heroes';
import { anyComputerPlayer } from '../lords/lords';
import { UNMEASURED_HEALTH } from '../lords/presence';
import { changePlayer } from '../core/reach';
import { everySecond } from '../core/seconds';
import { row } from '../core/tables';
import { randomCell, TREASURE } from './land';
import { Errand, FightKind, type March, Next, placeAt, Status } from './March';
import { marchByKey, removeMarch, saveMarch } from './marches';
import { marchOfComputerPlayer } from './others';
import { chase, hurt, setMarchRules, showFight, strengthOf, turnBack, walk } from './marchSteps';
import { leaveHoard } from './treasure';

// The beast is a world boss that moves about on the treasure map. All players can attack it.

const FULL_HEALTH = 10_000;
const SPEED = 40;
/** Seconds for which the beast is on the map before it can be attacked. */
const SECONDS_BEFORE_FIGHT = 600;
/** Additional power of a team for each buff (bonus) that its player has, in ten-thousandths. */
const POWER_PER_BUFF = 300;
/** Share of its health that a team loses when it attacks the beast. */
const LOSS_AGAINST_BEAST = 0.6;
/** Seconds between two attacks by computer players. */
const SECONDS_BETWEEN_ATTACKS = 15;
/** Seconds between two attacks by computer players when too few players attack. */
const SECONDS_BETWEEN_ATTACKS_WHEN_BEHIND = 5;
const TRIES = 40;

const isOut = ({ kind, start, end, killer, life }: BossFight, now: number) =>
  kind === BossActivityID.RMAPBoss &&
  life !== UNMEASURED_HEALTH &&
  start > 0 &&
  now > start - SECONDS_BEFORE_FIGHT &&
  now < end &&
  !killer;

function release(server: GameServer, { boss, end, figure, life, hurt: harm }: BossFight): void {
  const target = randomCell();
  const at = cellCentre(target.x, target.y);
  const beast: March = {
    key: BOSS_KEY,
    map: TREASURE,
    group: 0,
    figures: '0,0',
    power: life,
    status: Status.STATIONED,
    errand: Errand.GO,
    leader: { uid: 0, name: row('HLBOSS', boss)!.name, head: 0, server: 0, legion: 0, side: 0 },
    team: [
      { uid: 1, id: figure, level: 1, star: 1, rank: 1, quality: 5, troop: 0, health: FULL_HEALTH * (1 - harm / life) },
    ],
    way: [],
    speed: SPEED,
    gone: 0,
    since: server.now,
    until: 0,
    setOut: server.now,
    at,
    target,
    follows: '',
    homeCell: target,
    rate: 0,
    load: 0,
    goods: '',
    coverUntil: 0,
    kills: 0,
    fight: null,
    grail: false,
    next: Next.CONTINUE,
    beast: { quality: boss, leaves: end },
  };
  roam(server, beast, server.now);
}

function roam(server: GameServer, beast: March, now: number): void {
  for (let i = 0; i < TRIES; i++) {
    const target = randomCell();
    if (walk(server, beast, cellCentre(target.x, target.y), now, { target, status: Status.MOVES })) return;
  }
  saveMarch(server, beast, { status: Status.STATIONED, at: placeAt(beast, now), until: now + SECONDS_BETWEEN_ATTACKS });
}

/** Called when a team reaches the beast: the team damages the beast and returns home wounded. */
function caught(server: GameServer, march: March, beast: March, now: number): void {
  const fight = fightOf(server);
  const owner = server.playerByUid(march.leader.uid);
  if (!isFought(fight, server.now) || !owner) {
    turnBack(server, march, now);
    return;
  }
  const { buffs } = march.group ? bossStateOf(server, owner) : { buffs: 0 };
  const power = strengthOf(march) * (1 + (buffs * POWER_PER_BUFF) / FULL_HEALTH);
  const report = attackBoss(server, owner, heroesOf(owner)[march.team[0].uid], power);
  if (march.group)
    changePlayer(server, owner, (context) => {
      context.push('ProtoWorldBoss_WorldBossAttackReq', report);
      sendWinner(context, report);
    });
  hurt(server, march, LOSS_AGAINST_BEAST);
  showFight(server, march, now, { kind: FightKind.MARCH, won: true, against: BOSS_KEY }, Next.GO_HOME);
  const { boss, life, hurt: harm, killer } = fightOf(server);
  beast.team[0].health = FULL_HEALTH * (1 - harm / life);
  if (!killer) {
    saveMarch(server, beast);
    return;
  }
  const { x, y } = placeAt(beast, now);
  removeMarch(server, beast);
  leaveHoard(server, row('HLBOSS', boss)!.killBox, cellAt(x, y));
}

setMarchRules(MarchKind.BOSS, { arrive: roam, comeHome: roam, finish: roam, caught });

everySecond((server) => {
  const fight = fightOf(server);
  const beast = marchByKey(server, BOSS_KEY);
  if (isOut(fight, server.now)) {
    const pause = isBehind(fight, server.now) ? SECONDS_BETWEEN_ATTACKS_WHEN_BEHIND : SECONDS_BETWEEN_ATTACKS;
    if (!beast) release(server, fight);
    else if (isFought(fight, server.now) && Math.floor(server.now) % pause === 0) sendComputerPlayer(server, beast);
  } else if (beast) removeMarch(server, beast);
});

/** Sends the team of a computer player after the beast. */
function sendComputerPlayer(server: GameServer, beast: March): void {
  const computerPlayer = anyComputerPlayer(server, Math.random);
  if (!computerPlayer || attributesOf(computerPlayer)[POWER] <= 0) return;
  const march = marchOfComputerPlayer(computerPlayer, server.now);
  if (march.team.length && !marchByKey(server, march.key)) chase(server, march, beast, server.now);
}

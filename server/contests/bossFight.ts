import { dayNumber } from '../../src/core/day';
import { portraitOf } from '../player/frames';
import { rankScores } from '../core/ranked';
import { BattleType } from '../../src/core/BattleType';
import { Setting } from '../../src/core/settings';
import { BOSS_KINDS, BossActivityID, PLACES_SENT, rankReward } from '../../src/events/boss/bossRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { holidayExtra, withHoliday } from '../activities/holiday';
import { type Run, runningActivities } from '../activities/schedule';
import { heroesInTeam, heroInfosOf, teamHeroes } from '../battle/contestants';
import { attributesOf, POWER } from '../player/attributes';
import { meetsCondition } from '../player/functions';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { type Hero } from '../heroes/heroes';
import { legionOf } from '../legion/legions';
import { findComputerPlayer, meanPower } from '../lords/computerPlayers';
import { computerPlayersReady, UNMEASURED_HEALTH } from '../lords/presence';
import { isComputerPlayer } from '../core/uids';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { repayGold, mergeRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row, table } from '../core/tables';
import { countDeed, Deed } from '../tasks/deeds';
import { worldLevel } from '../lords/worldLevel';
import { translate } from '../core/translation';
import { powerOf } from '../heroes/heroPower';

// The world boss, which all players attack together. The rewards depend on each player's damage.
//
// The course of a fight: `startFight` chooses the boss of the day, and `healthFor` computes its health. Players and
// computer players attack it (`attackBoss`). When it is defeated or the time is over, `settleFight` mails the prizes.
// Until the activity ends, players can claim their rewards; `mailUnclaimedRewards` mails the others.

interface Box {
  uid: number;
  time: number;
  reward: string;
}

export interface BossFight {
  kind: BossActivityID;
  /**
   * All three times are in server seconds. From `end` to `closes` players can still look at the result and claim
   * rewards.
   */
  start: number;
  end: number;
  closes: number;
  boss: number;
  /** Id of the hero whose picture clients show for the boss. */
  figure: number;
  life: number;
  hurt: number;
  killer: number;
  isPaid: boolean;
  /** Whether unclaimed rewards have been mailed. */
  isCleared?: boolean;
  damages: Record<string, number>;
  /** Damage per second of all players together in the last fight, by kind of boss. */
  pace?: Record<number, number>;
  /**
   * Gold that each player has spent on attack bonuses since his last attack, by uid. It is refunded if he cannot attack
   * again.
   */
  unused?: Record<string, number>;
  boxes: Box[];
  chat: { uid: number; text: string; time: number }[];
}

/** Clients show the boss of row `id` with the picture of the hero `FIGURE_ID_BASE + id`. */
const FIGURE_ID_BASE = 90_000;
/**
 * Share of the usual damage that the boss on the field map gets: players must march to it, so they attack less often.
 */
const FIELD_MAP_SHARE = 0.2;
/** Seconds between two attacks of computer players. */
const SECONDS_BETWEEN_COMPUTER_ATTACKS = 2;
/** Share of the fight's duration after which the boss falls if only computer players attack. */
const SHARE_FOR_COMPUTER_PLAYERS = 0.85;
/** Share of the fight's duration after which the boss falls if players do as much damage as in the last fight. */
const SHARE_FOR_PLAYERS = 0.7;
/**
 * If the boss would fall later than after this share of the fight, computer players attack more often: players get
 * reward boxes only if the boss falls.
 */
const LATEST_FALL = 0.95;
/** Number of attacks of the strongest online player that defeat the boss in a world without computer players. */
const ATTACKS_WITHOUT_COMPUTER_PLAYERS = 25;
const LEAST_POWER = 5000;
const RANDOM_DAMAGE = 0.2;
const RANK_REWARDS = 3;
const BOXES = ['3:10001:50', '3:10002:12000', '3:20078:5', '3:20079:1', '3:20121:2', '3:20122:1'];
const WAR_MERIT = '3:10026:20';
const MAX_COMPUTER_PLAYER_BOXES = 30;

const noFight = (): BossFight => ({
  kind: BossActivityID.WMAPBoss,
  start: 0,
  end: 0,
  closes: 0,
  boss: 1001,
  figure: FIGURE_ID_BASE + 1001,
  life: 1,
  hurt: 0,
  killer: 0,
  isPaid: true,
  isCleared: true,
  damages: {},
  unused: {},
  boxes: [],
  chat: [],
});

export const fightOf = (server: GameServer): Readonly<BossFight> =>
  server.world.look('worldBoss', noFight) as BossFight;
export const changeFight = (server: GameServer): BossFight => server.world.slice('worldBoss', noFight);

export const isFought = ({ start, end, killer }: BossFight, now: number): boolean =>
  start > 0 && now >= start && now < end && !killer;

/**
 * Whether so few players attack that the boss would survive. Computer players then attack more often, in the second
 * half of the fight.
 */
export function isBehind({ start, end, life, hurt }: BossFight, now: number): boolean {
  const passed = (now - start) / (end - start);
  return passed > 0.5 && hurt / life < passed / LATEST_FALL;
}

/** The player's bonuses, revivals and claimed rewards in the present fight. */
export function bossStateOf(server: GameServer, player: Player) {
  const { start } = fightOf(server);
  const newState = () => ({ start, buffs: 0, reviveAt: 0, revives: 0, taken: [] as number[] });
  const state = player.slice('worldBoss', newState);
  return state.start === start ? state : Object.assign(state, newState());
}

// Players who have the boss window open

const watching = new WeakSet<Player>();
export const watch = (player: Player): void => void watching.add(player);
/** Connections of the players who have the boss window open. */
export const watchers = (server: GameServer) =>
  [...server.everyone].filter(({ player }) => player && watching.has(player));
export const otherWatchers = (server: GameServer, player: Player) =>
  watchers(server).filter((connection) => connection.player !== player);

// Health of the boss, and attacks on it

/** Mean power of computer players, or the power of the strongest online player in a world without them. */
export function typicalPower(server: GameServer, isCounted?: (lord: Player) => boolean): number {
  return (
    meanPower(server, Math.random, isCounted) ||
    Math.max(LEAST_POWER, ...[...server.everyone].map(({ player }) => (player ? attributesOf(player)[POWER] : 0)))
  );
}

/** Whether a player's level is high enough to attack the boss. */
const mayAttack =
  ({ plan }: Run) =>
  (player: Player): boolean =>
    meetsCondition(player, plan.level1);

/** Begins the fight against the boss of the day. Its health is computed as soon as all computer players are ready. */
function startFight(server: GameServer, { define, start, end }: Run): void {
  const isOnFieldMap = define.id === BossActivityID.RMAPBoss;
  const bosses = [...table(isOnFieldMap ? 'HLBOSS' : 'BOSS').keys()].map(Number);
  const bossOfDay = bosses[dayNumber(start) % bosses.length];
  const fightSeconds = Number(define.param);
  Object.assign(changeFight(server), noFight(), {
    kind: define.id,
    start,
    end: Math.min(end, start + fightSeconds),
    // After the fight, players can claim their rewards until the activity ends.
    closes: end,
    isPaid: false,
    isCleared: false,
    boss: bossOfDay,
    figure: FIGURE_ID_BASE + bossOfDay,
    life: UNMEASURED_HEALTH,
  });
}

/**
 * Health of a new boss. The boss should fall shortly before the end of the fight, whether only computer players attack
 * or players do as much damage as in the last fight.
 */
function healthFor(server: GameServer, run: Run): number {
  const { id: kind, param } = run.define;
  const fightSeconds = Number(param);

  // A world without computer players gets the damage of a fixed number of attacks.
  const attacks = server.lords
    ? (fightSeconds / SECONDS_BETWEEN_COMPUTER_ATTACKS) * SHARE_FOR_COMPUTER_PLAYERS
    : ATTACKS_WITHOUT_COMPUTER_PLAYERS;
  // On the field map all computer players attack, whatever their level is.
  const isOnFieldMap = kind === BossActivityID.RMAPBoss;
  const damagePerAttack = isOnFieldMap ? FIELD_MAP_SHARE * typicalPower(server) : typicalPower(server, mayAttack(run));

  const lastDamagePerSecond = fightOf(server).pace?.[kind] ?? 0;
  const damageByPlayers = lastDamagePerSecond * fightSeconds * SHARE_FOR_PLAYERS;
  return Math.round(Math.max(attacks * damagePerAttack, damageByPlayers));
}

const playerRecord = (server: GameServer, uid: number) => {
  const player = server.playerByUid(uid)!;
  const { name, icon } = profileOf(player);
  const legion = legionOf({ server, player });
  return { playerUid: uid, name, icon, headFrame: portraitOf(player, server.now), factionUid: legion?.uid ?? 0 };
};

export type Report = Init<Messages['ProtoWorldBoss.WorldBossAttackResp']> & { time: number };

/**
 * Attacks the boss and sends the attack to all players who watch. The attacker himself gets the returned report, in
 * which `time` is the time of his next attack.
 */
export function attackBoss(server: GameServer, player: Player, hero: Hero | undefined, power: number): Report {
  const fight = changeFight(server);
  const healthBefore = fight.life - fight.hurt;
  // Roughly the attacker's power, but not more than the boss's remaining health.
  const randomFactor = 1 + RANDOM_DAMAGE * (2 * Math.random() - 1);
  const bossDamage = Math.min(healthBefore, Math.max(1, Math.round(power * randomFactor)));
  const totalDamage = (fight.damages[player.uid] ?? 0) + bossDamage;
  fight.hurt += bossDamage;
  fight.damages[player.uid] = totalDamage;

  // The attack uses the attack bonuses that the player has bought. Their gold counts as spent only now, because unused
  // bonuses are refunded.
  const goldForBonuses = fight.unused?.[player.uid];
  if (goldForBonuses) changePlayer(server, player, (context) => countDeed(context, Deed.SPENT, goldForBonuses));
  delete fight.unused?.[player.uid];

  const isDefeated = bossDamage === healthBefore;
  if (isDefeated) fight.killer = player.uid;
  const report = {
    ...playerRecord(server, player.uid),
    heroId: hero?.id ?? profileOf(player).icon,
    bossDamage,
    totalDamage,
    bossHp: healthBefore - bossDamage,
    time: Math.ceil(server.now + numberSetting(Setting.BOSS_REVIVAL_PAUSE)),
    win: isDefeated,
    actRewardStr: holidayExtra({ server, now: server.now }),
  };
  server.pushTo(otherWatchers(server, player), 'ProtoWorldBoss_WorldBossAttackReq', report);
  // The message about the winner also contains what each player has done himself.
  if (isDefeated)
    for (const connection of otherWatchers(server, player))
      server.pushTo([connection], 'ProtoWorldBoss_WorldBossInitReq', fightInfo(server, connection.player!));
  return report;
}

/**
 * Sends the winner to the player whose attack defeated the boss. This must follow the report of the attack, which the
 * window shows first.
 */
export function sendWinner(context: Context, { win }: Report): void {
  if (win) context.pushAfter('ProtoWorldBoss_WorldBossInitReq', fightInfo(context.server, context.player));
}

export const teamAndPower = (player: Player, type: number) => {
  const team = teamHeroes(player, type);
  return { team, power: powerOf(player, team) };
};

// Beginning and end of a fight

const ranking = ({ damages }: BossFight) => rankScores(damages);

/** Pays a fight that has ended: mails the prizes and refunds attack bonuses that were not used. */
function settleFight(server: GameServer): void {
  const fight = changeFight(server);
  fight.isPaid = true;

  // The health of the next boss of this kind depends on the damage that all players have done per second.
  const foughtSeconds = Math.min(server.now, fight.end) - fight.start;
  // Each player must pause between two attacks. A boss that falls within the first pause has suffered only one attack
  // of each player: divide by the whole pause, or the damage per second would be far too high.
  const seconds = Math.max(foughtSeconds, numberSetting(Setting.BOSS_REVIVAL_PAUSE));
  (fight.pace ??= {})[fight.kind] = fight.hurt / seconds;

  for (const [i, [uid]] of ranking(fight).entries()) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    if (player) mailPrizes(server, fight, player, i + 1);
  }

  const { unused: goldToRefund = {} } = fight;
  for (const [uid, gold] of Object.entries(goldToRefund))
    changePlayer(server, server.playerByUid(Number(uid))!, (context) =>
      repayGold(context, gold, translate('strength against the boss that came too late')),
    );
}

/** Mails a player the prize for his place in the damage ranking, and another one if he has defeated the boss. */
function mailPrizes(server: GameServer, fight: BossFight, player: Player, place: number): void {
  const letter = { kind: MailKind.SYSTEM, title: translate('World Boss'), sender: translate('The Master of the Hunt') };
  const awards = [...table('RANK_AWARD').values()].filter(({ type }) => type === RANK_REWARDS);
  const rewards = rankReward(awards, place, worldLevel(server));
  if (rewards)
    sendMail(server, player, {
      ...letter,
      text: translate('You took place {s1} against the boss of the realm.', place),
      rewards: withHoliday({ server, now: server.now }, rewards),
    });
  if (player.uid === fight.killer)
    sendMail(server, player, {
      ...letter,
      text: translate('Yours was the last blow. The realm thanks you.'),
      rewards: row(fight.kind === BossActivityID.RMAPBoss ? 'HLBOSS' : 'BOSS', fight.boss)!.killRewards,
    });
}

/** Rewards that the player's damage has reached and that he has not claimed. */
export function unclaimedRewards(server: GameServer, player: Player) {
  const { kind, damages } = fightOf(server);
  const { taken: claimed } = bossStateOf(server, player);
  const ownDamage = damages[player.uid] ?? 0;
  return [...table('BOSSDAMAGE').values()].filter(
    ({ id, type, damage: neededDamage }) =>
      type === BOSS_KINDS[kind] && neededDamage <= ownDamage && !claimed.includes(id),
  );
}

/** Mails the rewards that players have not claimed before the boss window closed. */
function mailUnclaimedRewards(server: GameServer): void {
  const fight = changeFight(server);
  fight.isCleared = true;
  for (const uid of Object.keys(fight.damages).map(Number)) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    const unclaimed = player ? unclaimedRewards(server, player) : [];
    if (!player || !unclaimed.length) continue;
    bossStateOf(server, player).taken.push(...unclaimed.map(({ id }) => id));
    sendMail(server, player, {
      kind: MailKind.SYSTEM,
      title: translate('Rewards of the boss'),
      text: translate('You left these rewards behind.'),
      rewards: mergeRewards(unclaimed.map(({ rewards }) => rewards)),
      sender: translate('The Master of the Hunt'),
    });
  }
}

everySecond((server) => {
  const { now } = server;
  const fight = fightOf(server);
  if (!fight.isCleared && now >= fight.closes) mailUnclaimedRewards(server);
  if (!fight.isPaid && (fight.killer || now >= fight.end)) settleFight(server);
  // A new fight resets everything except `pace`.
  const run = runningActivities({ server, now }).find(({ define }) => define.id in BossActivityID);
  if (run && run.start !== fight.start) startFight(server, run);
  if (run && fight.life === UNMEASURED_HEALTH && computerPlayersReady(server))
    changeFight(server).life = healthFor(server, run);
  const isComputerPlayersTurn =
    server.lords && (Math.floor(now) % SECONDS_BETWEEN_COMPUTER_ATTACKS === 0 || isBehind(fight, now));
  if (run && isComputerPlayersTurn && now < fight.closes) actAsComputerPlayer(server, fight, run);
});

/** A random computer player attacks the boss or, after its defeat, opens the box that he has earned. */
function actAsComputerPlayer(server: GameServer, fight: Readonly<BossFight>, run: Run): void {
  const computerPlayer = findComputerPlayer(server, Math.random, mayAttack(run));
  if (!computerPlayer) return;
  const [hero] = heroesInTeam(computerPlayer, '');
  // Computer players who attack the boss on the field map are sent there by `field/beast.ts`.
  const canAttack = isFought(fight, server.now) && fight.kind === BossActivityID.WMAPBoss;
  const hasEarnedBox = fight.killer && fight.damages[computerPlayer.uid];
  if (canAttack) attackBoss(server, computerPlayer, hero, attributesOf(computerPlayer)[POWER]);
  else if (hasEarnedBox && fight.boxes.length < MAX_COMPUTER_PLAYER_BOXES) openBox(server, computerPlayer);
}

// The boss, its killer and the damage ranking in messages to clients

const bossRecord = ({ boss, life, hurt, figure }: BossFight) => ({
  bossId: boss,
  hpTotal: life,
  surplusHp: life - hurt,
  heroId: figure,
});

/** The player who has defeated the boss, with his team. Undefined until the boss is defeated. */
function killerRecord(server: GameServer, { killer, damages }: BossFight) {
  const player = killer ? server.playerByUid(killer) : null;
  if (!player) return undefined;
  const { team, power } = teamAndPower(player, BattleType.COMBAT_TYPE_WORLDBOSS);
  const heroInfo = heroInfosOf(team).map(({ uid, id, level, soldierId, star, heroQuality: quality }) => ({
    uid,
    id,
    level,
    soldierId,
    star,
    quality,
  }));
  return { ...playerRecord(server, killer), heroInfo, totalPower: power, totalDamage: damages[killer] };
}

/** The first `PLACES_SENT` places of the damage ranking, and the place of `player` if it is a later one. */
export function rankRecords(server: GameServer, player: Player) {
  const actRewardStr = holidayExtra({ server, now: server.now });
  return ranking(fightOf(server))
    .map(([uid, damage], i) => ({ uid, damage, rank: i + 1 }))
    .filter(({ uid, rank }) => rank <= PLACES_SENT || uid === player.uid)
    .map(({ uid, damage, rank }) => ({ ...playerRecord(server, uid), damage, rank, actRewardStr }));
}

export const boxRecord = (server: GameServer, { uid, time, reward }: Box) => ({
  ...playerRecord(server, uid),
  time,
  reward,
});

/** Random contents of a box. Only members of a legion can use merit, so others never get it. */
export function randomBox(server: GameServer, player: Player): string {
  const boxes = legionOf({ server, player }) ? [...BOXES, WAR_MERIT] : BOXES;
  return boxes[Math.floor(Math.random() * boxes.length)];
}

/** Opens the box of a player who has attacked the boss, and shows its contents to all players who watch. */
export function openBox(server: GameServer, player: Player) {
  const box = { uid: player.uid, time: Math.floor(server.now), reward: randomBox(server, player) };
  changeFight(server).boxes.push(box);
  const record = boxRecord(server, box);
  server.pushTo(otherWatchers(server, player), 'ProtoWorldBoss_WorldBossGetRandomRewardReq', record);
  return record;
}

/** State of the fight for one player, with his own bonuses and claimed rewards. */
export function fightInfo(server: GameServer, player: Player) {
  const fight = fightOf(server);
  const { buffs, taken, reviveAt, revives } = bossStateOf(server, player);
  return {
    num: buffs,
    damageReward: taken.join(),
    reviveTime: reviveAt,
    reviveCount: revives,
    // The client ignores the player's own values above if `sign` is false.
    sign: true,
    worldBossInfo: bossRecord(fight),
    winPlayer: killerRecord(server, fight),
    randomReward: fight.boxes.map((box) => boxRecord(server, box)),
    bulletChat: fight.chat.map((line) => chatRecord(server, line)),
  };
}

export const chatRecord = (server: GameServer, { uid, text, time }: BossFight['chat'][number]) => ({
  ...playerRecord(server, uid),
  content: text,
  time,
});

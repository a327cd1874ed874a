import { dayNumber } from '../../src/core/day';
import { portraitOf } from '../player/frames';
import { rankScores } from '../core/ranked';
import { BattleType } from '../../src/core/BattleType';
import { Setting } from '../../src/core/settings';
import { BOSS_KINDS, BossActivityID, PLACES_TOLD, rankReward } from '../../src/events/boss/bossRules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { holidayExtra, withHoliday } from '../activities/holiday';
import { type Run, runningActivities } from '../activities/schedule';
import { heroesInTeam, heroInfosOf, teamHeroes } from '../battle/contestants';
import { attributesOf, POWER } from '../player/attributes';
import { meetsCondition } from '../player/functions';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { type Hero, powerOf } from '../heroes/heroes';
import { legionOf } from '../legion/legions';
import { findComputerPlayer, meanPower } from '../lords/lords';
import { computerPlayersReady, UNMEASURED } from '../lords/presence';
import { isComputerPlayer } from '../core/uids';
import { MailKind, sendMail } from '../social/mails';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { repayGold, together } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { numberSetting, row, table } from '../core/tables';
import { countDeed, Deed } from '../tasks/deeds';
import { worldLevel } from '../lords/worldLevel';
import { translate } from '../core/translation';

// The boss of the whole server: everybody strikes at him, and what each has done counts.

interface Box {
  uid: number;
  time: number;
  reward: string;
}

export interface BossFight {
  kind: BossActivityID;
  /** Server seconds. What has been won can be looked at until it closes. */
  start: number;
  end: number;
  closes: number;
  boss: number;
  /** The hero whose figure he has. */
  figure: number;
  life: number;
  hurt: number;
  killer: number;
  isPaid: boolean;
  /** Rewards that nobody fetched have been sent. */
  isCleared?: boolean;
  damages: Record<string, number>;
  /** What all did in a second when a boss of that kind came last. */
  pace?: Record<number, number>;
  /** Gold that each has paid for strength since his last blow. */
  unused?: Record<string, number>;
  boxes: Box[];
  chat: { uid: number; text: string; time: number }[];
}

/** Monsters are drawn under the numbers of their rows, from here on. */
const FIGURES = 90_000;
/** The land is wide: fewer blows reach the beast there. */
const ON_LAND = 0.2;
/** A lord strikes every so many seconds; alone they would need this share of the time. */
const LORD_PAUSE = 2;
const LORDS_NEED = 0.85;
/** The same for all who came last time. */
const ALL_NEED = 0.7;
/** He has to fall by then also when far fewer come again: else there are no boxes. */
const FALLS_AFTER = 0.95;
/** Where there are no lords: blows of the strongest who is there. */
const BLOWS_ALONE = 25;
const LEAST_POWER = 5000;
const LUCK = 0.2;
const RANKS = 3;
const BOXES = ['3:10001:50', '3:10002:12000', '3:20078:5', '3:20079:1', '3:20121:2', '3:20122:1'];
const WAR_MERIT = '3:10026:20';
const LORD_BOXES = 30;

const nothing = (): BossFight => ({
  kind: BossActivityID.WMAPBoss,
  start: 0,
  end: 0,
  closes: 0,
  boss: 1001,
  figure: FIGURES + 1001,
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
  server.world.look('worldBoss', nothing) as BossFight;
export const changeFight = (server: GameServer): BossFight => server.world.slice('worldBoss', nothing);

export const isFought = ({ start, end, killer }: BossFight, now: number): boolean =>
  start > 0 && now >= start && now < end && !killer;

/** Too few have come: in the second half lords strike more often for that. */
export function isBehind({ start, end, life, hurt }: BossFight, now: number): boolean {
  const passed = (now - start) / (end - start);
  return passed > 0.5 && hurt / life < passed / FALLS_AFTER;
}

/** What a player has bought and taken in the present fight. */
export function fighter(server: GameServer, player: Player) {
  const { start } = fightOf(server);
  const fresh = () => ({ start, buffs: 0, reviveAt: 0, revives: 0, taken: [] as number[] });
  const own = player.slice('worldBoss', fresh);
  return own.start === start ? own : Object.assign(own, fresh());
}

// Who looks at him

const watching = new WeakSet<Player>();
export const watch = (player: Player): void => void watching.add(player);
export const watchers = (server: GameServer) =>
  [...server.everyone].filter(({ player }) => player && watching.has(player));

// Blows

export function mightOfServer(server: GameServer, fits?: (lord: Player) => boolean): number {
  return (
    meanPower(server, Math.random, fits) ||
    Math.max(LEAST_POWER, ...[...server.everyone].map(({ player }) => (player ? attributesOf(player)[POWER] : 0)))
  );
}

/** Those whose level opens him. */
const mayStrike =
  ({ plan }: Run) =>
  (lord: Player): boolean =>
    meetsCondition(lord, plan.level1);

function announce(server: GameServer, run: Run): void {
  const { define, start, end } = run;
  const isOnLand = define.id === BossActivityID.RMAPBoss;
  const bosses = [...table(isOnLand ? 'HLBOSS' : 'BOSS').keys()].map(Number);
  const boss = bosses[dayNumber(start) % bosses.length];
  Object.assign(changeFight(server), nothing(), {
    kind: define.id,
    start,
    end: Math.min(end, start + Number(define.param)),
    closes: end,
    isPaid: false,
    isCleared: false,
    boss,
    figure: FIGURES + boss,
    life: UNMEASURED,
  });
}

/** He holds out until shortly before the end, and longer where more strike at him than the lords. */
function lifeFor(server: GameServer, run: Run): number {
  const { id, param } = run.define;
  const blows = server.lords ? (Number(param) / LORD_PAUSE) * LORDS_NEED : BLOWS_ALONE;
  const isOnLand = id === BossActivityID.RMAPBoss;
  const might = isOnLand ? ON_LAND * mightOfServer(server) : mightOfServer(server, mayStrike(run));
  const pace = fightOf(server).pace?.[id] ?? 0;
  return Math.round(Math.max(blows * might, pace * Number(param) * ALL_NEED));
}

const who = (server: GameServer, uid: number) => {
  const player = server.playerByUid(uid)!;
  const { name, icon } = profileOf(player);
  const legion = legionOf({ server, player });
  return { playerUid: uid, name, icon, headFrame: portraitOf(player, server.now), factionUid: legion?.uid ?? 0 };
};

export type Report = Init<Messages['ProtoWorldBoss.WorldBossAttackResp']> & { time: number };

/** Somebody strikes; everybody who looks on sees it, he himself by the report. Its time says when he may strike again. */
export function strikeBoss(server: GameServer, player: Player, hero: Hero | undefined, power: number): Report {
  const fight = changeFight(server);
  const left = fight.life - fight.hurt;
  const bossDamage = Math.min(left, Math.max(1, Math.round(power * (1 + LUCK * (2 * Math.random() - 1)))));
  fight.hurt += bossDamage;
  const totalDamage = (fight.damages[player.uid] = (fight.damages[player.uid] ?? 0) + bossDamage);
  const gold = fight.unused?.[player.uid];
  if (gold) changePlayer(server, player, (context) => countDeed(context, Deed.SPENT, gold));
  delete fight.unused?.[player.uid];
  const win = bossDamage === left;
  if (win) fight.killer = player.uid;
  const report = {
    ...who(server, player.uid),
    heroId: hero?.id ?? profileOf(player).icon,
    bossDamage,
    totalDamage,
    bossHp: left - bossDamage,
    time: Math.ceil(server.now + numberSetting(Setting.BOSS_REVIVAL_PAUSE)),
    win,
    actRewardStr: holidayExtra({ server, now: server.now }),
  };
  server.pushTo(
    watchers(server).filter((line) => line.player !== player),
    'ProtoWorldBoss_WorldBossAttackReq',
    report,
  );
  // Who has won is part of what each of them knows of the fight.
  if (win)
    for (const line of watchers(server))
      if (line.player !== player)
        server.pushTo([line], 'ProtoWorldBoss_WorldBossInitReq', fightInfo(server, line.player!));
  return report;
}

/** Behind the report of his own last blow: the window shows that blow first. */
export function sendWinner(context: Context, { win }: Report): void {
  if (win) context.pushAfter('ProtoWorldBoss_WorldBossInitReq', fightInfo(context.server, context.player));
}

export const teamAgainst = (player: Player, type: number) => {
  const team = teamHeroes(player, type);
  return { team, power: powerOf(player, team) };
};

// The course of a fight

const ranking = ({ damages }: BossFight) => rankScores(damages);

function settle(server: GameServer): void {
  const fight = changeFight(server);
  fight.isPaid = true;
  // Everybody strikes once before anybody may strike again.
  const lasted = Math.max(Math.min(server.now, fight.end) - fight.start, numberSetting(Setting.BOSS_REVIVAL_PAUSE));
  (fight.pace ??= {})[fight.kind] = fight.hurt / lasted;
  const rows = [...table('RANK_AWARD').values()].filter(({ type }) => type === RANKS);
  const letter = { kind: MailKind.SYSTEM, title: translate('World Boss'), sender: translate('The Master of the Hunt') };
  for (const [i, [uid]] of ranking(fight).entries()) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    const rewards = player && rankReward(rows, i + 1, worldLevel(server));
    if (rewards)
      sendMail(server, player, {
        ...letter,
        text: translate('You took place {s1} against the boss of the realm.', i + 1),
        rewards: withHoliday({ server, now: server.now }, rewards),
      });
    if (player && uid === fight.killer)
      sendMail(server, player, {
        ...letter,
        text: translate('Yours was the last blow. The realm thanks you.'),
        rewards: row(fight.kind === BossActivityID.RMAPBoss ? 'HLBOSS' : 'BOSS', fight.boss)!.killRewards,
      });
  }
  for (const [uid, gold] of Object.entries(fight.unused ?? {}))
    changePlayer(server, server.playerByUid(Number(uid))!, (context) =>
      repayGold(context, gold, translate('strength against the boss that came too late')),
    );
}

/** Rewards for his damage that a player has reached and not fetched. */
export function untaken(server: GameServer, player: Player) {
  const { kind, damages } = fightOf(server);
  const { taken } = fighter(server, player);
  return [...table('BOSSDAMAGE').values()].filter(
    ({ id, type, damage }) => type === BOSS_KINDS[kind] && damage <= (damages[player.uid] ?? 0) && !taken.includes(id),
  );
}

/** When the window has closed, they come by mail. */
function sendUntaken(server: GameServer): void {
  const fight = changeFight(server);
  fight.isCleared = true;
  for (const uid of Object.keys(fight.damages).map(Number)) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    const left = player ? untaken(server, player) : [];
    if (!player || !left.length) continue;
    fighter(server, player).taken.push(...left.map(({ id }) => id));
    sendMail(server, player, {
      kind: MailKind.SYSTEM,
      title: translate('Rewards of the boss'),
      text: translate('You left these rewards behind.'),
      rewards: together(left.map(({ rewards }) => rewards)),
      sender: translate('The Master of the Hunt'),
    });
  }
}

everySecond((server) => {
  const { now } = server;
  const fight = fightOf(server);
  if (!fight.isCleared && now >= fight.closes) sendUntaken(server);
  if (!fight.isPaid && (fight.killer || now >= fight.end)) settle(server);
  // The next one forgets all that this one has left, except how fast he lost his life.
  const run = runningActivities({ server, now }).find(({ define }) => define.id in BossActivityID);
  if (run && run.start !== fight.start) announce(server, run);
  if (run && fight.life === UNMEASURED && computerPlayersReady(server)) changeFight(server).life = lifeFor(server, run);
  const isLordsTurn = server.lords && (Math.floor(now) % LORD_PAUSE === 0 || isBehind(fight, now));
  if (!isLordsTurn || now >= fight.closes) return;
  const lord = run && findComputerPlayer(server, Math.random, mayStrike(run));
  if (!lord) return;
  const [hero] = heroesInTeam(lord, '');
  if (isFought(fight, now) && fight.kind === BossActivityID.WMAPBoss)
    strikeBoss(server, lord, hero, attributesOf(lord)[POWER]);
  else if (fight.killer && fight.damages[lord.uid] && fight.boxes.length < LORD_BOXES) openBox(server, lord);
});

// What clients are told

export const bossRecord = ({ boss, life, hurt, figure }: BossFight) => ({
  bossId: boss,
  hpTotal: life,
  surplusHp: life - hurt,
  heroId: figure,
});

export function killerRecord(server: GameServer, { killer, damages }: BossFight) {
  const player = killer ? server.playerByUid(killer) : null;
  if (!player) return undefined;
  const { team, power } = teamAgainst(player, BattleType.COMBAT_TYPE_WORLDBOSS);
  const heroInfo = heroInfosOf(team).map(({ uid, id, level, soldierId, star, heroQuality: quality }) => ({
    uid,
    id,
    level,
    soldierId,
    star,
    quality,
  }));
  return { ...who(server, killer), heroInfo, totalPower: power, totalDamage: damages[killer] };
}

/** The best, and the one who asks. */
export function rankRecords(server: GameServer, player: Player) {
  const actRewardStr = holidayExtra({ server, now: server.now });
  return ranking(fightOf(server))
    .map(([uid, damage], i) => ({ uid, damage, rank: i + 1 }))
    .filter(({ uid, rank }) => rank <= PLACES_TOLD || uid === player.uid)
    .map(({ uid, damage, rank }) => ({ ...who(server, uid), damage, rank, actRewardStr }));
}

export const boxRecord = (server: GameServer, { uid, time, reward }: Box) => ({ ...who(server, uid), time, reward });

/** Merit is of use only in a legion. */
export function anyBox(server: GameServer, player: Player): string {
  const boxes = legionOf({ server, player }) ? [...BOXES, WAR_MERIT] : BOXES;
  return boxes[Math.floor(Math.random() * boxes.length)];
}

/** One for each who has struck at him; all who look on see what is in it. */
export function openBox(server: GameServer, player: Player) {
  const box = { uid: player.uid, time: Math.floor(server.now), reward: anyBox(server, player) };
  changeFight(server).boxes.push(box);
  const record = boxRecord(server, box);
  server.pushTo(
    watchers(server).filter((line) => line.player !== player),
    'ProtoWorldBoss_WorldBossGetRandomRewardReq',
    record,
  );
  return record;
}

/** The fight as this player sees it. */
export function fightInfo(server: GameServer, player: Player) {
  const fight = fightOf(server);
  const { buffs, taken, reviveAt, revives } = fighter(server, player);
  return {
    num: buffs,
    damageReward: taken.join(),
    reviveTime: reviveAt,
    reviveCount: revives,
    sign: true,
    worldBossInfo: bossRecord(fight),
    winPlayer: killerRecord(server, fight),
    randomReward: fight.boxes.map((box) => boxRecord(server, box)),
    bulletChat: fight.chat.map((line) => chatRecord(server, line)),
  };
}

export const chatRecord = (server: GameServer, { uid, text, time }: BossFight['chat'][number]) => ({
  ...who(server, uid),
  content: text,
  time,
});

import type { BattleSetup } from '../../src/battle/sim/types';
import { BattleType } from '../../src/core/BattleType';
import { DAY } from '../../src/core/day';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { seeded } from '../../src/core/seeded';
import { splitList } from '../../src/core/splitList';
import { Text } from '../../src/core/texts';
import { isComputerPlayer } from '../core/uids';
import { armyOfDay, prizesFor } from '../../src/events/demons/demonRules';
import { heroesInTeam } from '../battle/contestants';
import { attemptsLeft, payBack, sellOnlyIf, takeAttempts } from '../modes/attempts';
import { attributesOf, POWER } from '../player/attributes';
import { onBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { gameDay, nextDay } from '../core/daily';
import { portraitOf } from '../player/frames';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on, onPlayerOffline } from '../core/handlers';
import { legionOf } from '../legion/legions';
import { addHabit, meanPower } from '../lords/lords';
import { computerPlayersReady, UNMEASURED } from '../lords/presence';
import type { Player } from '../core/Player';
import { fairPower } from '../player/powers';
import { profileOf } from '../player/profile';
import { rankScores } from '../core/ranked';
import { ofPeriod } from '../core/records';
import { need } from '../core/Refusal';
import { give, together } from '../player/rewards';
import { everySecond } from '../core/seconds';
import type { Seen } from '../core/Slices';
import { table } from '../core/tables';
import { teamOf } from '../heroes/teams';
import { worldLevel } from '../lords/worldLevel';

const TYPE = BattleType.COMBAT_TYPE_DEMON_ARMY;
const MAP = 3;
const REST = 120;
/** Against other teams of the game's own: it lives long, so that every player can do what he is able to. */
const NATURE: Record<string, number> = { atk: 0.5, def: 0.1, maxhp: 10 };
const RANKED = 50;
const THIRD_OF_A_DAY = 8 * 3600;
const LORD_FIGHTS = 0.35;
/** What a lord does in a battle, as a share of his power. */
const LORD_BLOW = { least: 0.25, most: 0.75 } as const;
/** It falls in the evening when all fight as usual. */
const HOLDS = 0.85;
/** Where there are no lords: usual battles that it bears. */
const BATTLES_ALONE = 15;
const WEEKDAYS = 7;
/** So much more may players do to an army that they have not met yet. */
const FIRST_WEEK = 1.3;
/** An army that falls early still tells what players do in a whole day, as if it had stood for this part of it at least. */
const LEAST_OF_DAY = 0.25;
const TOLD_EVERY = 5;

interface Invasion {
  day: number;
  /** That of the world when it came. */
  level: number;
  life: number;
  hurt: number;
  /** What players have done to it, or would have if it had stood all day; then the same of the last week, the latest first. */
  byPlayers: number[];
  /** The best battle of each lord, and when it was. */
  results: Record<string, { damage: number; time: number }>;
}

const army = ({ day, level }: Pick<Invasion, 'day' | 'level'>) =>
  // The first day of the clock was a Thursday.
  armyOfDay([...table('DRAGON_INVASION').values()], ((day + 3) % 7) + 1, level)!;
const prizes = (level: number) => prizesFor([...table('DRAGON_ATK_RAWARD').values()], level);

function lifeOf(server: GameServer, { day, level, byPlayers }: Pick<Invasion, 'day' | 'level' | 'byPlayers'>): number {
  const mean = (LORD_BLOW.least + LORD_BLOW.most) / 2;
  const power = meanPower(server, seeded(day));
  const battles = server.lords * LORD_FIGHTS * (DAY / THIRD_OF_A_DAY);
  const usual = power ? power * battles * HOLDS : fairPower(level) * BATTLES_ALONE;
  // Players do more to some armies of the week than to others, and not all come every day: whoever comes late finds it there.
  const before = byPlayers.slice(1);
  const reserve = before.length < WEEKDAYS ? FIRST_WEEK : 1;
  return Math.round(usual * mean + reserve * Math.max(0, ...before));
}

interface Fighter {
  day: number;
  /** That of the army which he has fought. */
  level: number;
  best: number;
  taken: number[];
  nextAt: number;
}

const waiting = ({ best, taken }: Fighter, level: number) =>
  prizes(level).filter(({ id, damage }) => damage <= best && !taken.includes(id));

/** What a player has done and taken today. */
const fighter = ofPeriod<Fighter>(
  'demonArmy',
  'day',
  ({ now }) => gameDay(now),
  () => ({ level: 1, best: 0, taken: [], nextAt: 0 }),
  ({ server }, last) => {
    // Older worlds have kept no level.
    const { day, level = worldLevel(server) } = last;
    return last.best ? { [army({ day, level }).name]: waiting(last, level).map(({ reward }) => reward) } : {};
  },
);

/** Before the first one. */
const nothing = (): Invasion => ({ day: -1, level: 1, life: 0, hurt: 0, byPlayers: [0], results: {} });

/** To look at; that of the day, whoever asks first. */
function invasion(server: GameServer): Seen<Invasion> {
  const day = gameDay(server.now);
  // Older worlds have kept neither level nor what players did.
  const own = { ...nothing(), ...server.world.look('demonArmy', nothing) };
  const isOfToday = own.day === day;
  const canMeasure = computerPlayersReady(server);
  if (isOfToday && (own.life !== UNMEASURED || !canMeasure)) return own;
  const level = worldLevel(server);
  const byPlayers = isOfToday ? [...own.byPlayers] : [0, ...own.byPlayers.slice(0, WEEKDAYS)];
  const life = canMeasure ? lifeOf(server, { day, level, byPlayers }) : UNMEASURED;
  const fresh = isOfToday ? {} : nothing();
  return Object.assign(server.world.slice('demonArmy', nothing), fresh, { day, level, life, byPlayers });
}

sellOnlyIf(TYPE, (context) => {
  const { hurt, life } = invasion(context.server);
  // His team may rest until the army has left.
  need(hurt < life && fighter(context).nextAt < nextDay(context.now), Text.IS_OVER);
});

type Striker = Pick<Context, 'server' | 'player'>;

function strike(striker: Striker, damage: number, time: number): void {
  const { server } = striker;
  const { uid } = striker.player;
  invasion(server);
  const own = server.world.slice('demonArmy', nothing);
  const byPlayers = (own.byPlayers ??= [0]);
  const falls = own.hurt < own.life && own.hurt + damage >= own.life;
  own.hurt = Math.min(own.life, own.hurt + damage);
  if (!isComputerPlayer(uid)) byPlayers[0] += damage;
  if (falls) byPlayers[0] /= Math.max(LEAST_OF_DAY, 1 - (nextDay(time) - time) / DAY);
  if (damage > (own.results[uid]?.damage ?? 0)) own.results[uid] = { damage, time: Math.round(time * 1000) };
  if (own.hurt >= own.life) payBack(striker, TYPE);
}

addHabit(THIRD_OF_A_DAY, (lord, { server, now, random }) => {
  const { day, hurt, life } = invasion(server);
  if (gameDay(now) !== day || random() > LORD_FIGHTS || hurt >= life) return;
  const part = LORD_BLOW.least + (LORD_BLOW.most - LORD_BLOW.least) * random();
  strike({ server, player: lord }, Math.round(part * attributesOf(lord)[POWER]), now);
});

// Battles

function harden(setup: BattleSetup, traits: string): BattleSetup {
  const props = { ...NATURE };
  for (const trait of splitList(traits)) {
    const [key, percent] = trait.split(':');
    props[key] *= Number(percent) / 100;
  }
  for (const { heroInfo, armyInfo } of setup.defInfos)
    for (const own of [heroInfo.props, armyInfo?.props]) {
      if (!own) continue;
      for (const [key, factor] of Object.entries(props)) own[key] = Math.round(own[key] * factor);
      own.hp = own.maxhp;
    }
  // What heals or protects by a share of its hit points does as much as for others.
  setup.defBaseArr[0].speProps = `maxhpreduce_${Math.round(10_000 - 10_000 / props.maxhp)}_0`;
  return setup;
}

onBattle(TYPE, {
  isBinding: true,
  open(context) {
    const { server, player, now } = context;
    const { day, level, hurt, life } = invasion(server);
    need(isOpen(player, FunctionManageIdx.EVE_DEMONARMY) && hurt < life);
    need(fighter(context).nextAt <= now, Text.TEAM_RESTS);
    need(attemptsLeft(context, TYPE) > 0, Text.NO_ATTEMPT_LEFT);
    const { id, chief, props } = army({ day, level });
    const enemy = { stage: `demons${id}`, level, power: fairPower(level), chief };
    return harden(openStage(player, TYPE, 0, enemy, MAP, true), props);
  },
  stake(context) {
    return { level: invasion(context.server).level, best: fighter(context).best };
  },
  useAttempt: (context) => takeAttempts(context, TYPE),
  end(context, { outcome, isOfToday, stake: { level, best } }) {
    const { now } = context;
    const enemies = outcome?.data.defArr.filter((unit) => !unit.isSummon) ?? [];
    const damage = Math.round(enemies.reduce((sum, { maxhp, hp }) => sum + maxhp - Math.max(0, hp), 0));
    if (!isOfToday) {
      // That army has gone, and what his best battle had brought has come by mail.
      const more = prizes(level).filter((prize) => prize.damage > best && prize.damage <= damage);
      const dropStr = together(more.map(({ reward }) => reward));
      give(context, dropStr);
      return { dropStr, params: `${damage},${Math.max(damage, best)}` };
    }
    strike(context, damage, now);
    const own = fighter(context);
    own.level = level;
    own.best = Math.max(own.best, damage);
    own.nextAt = Math.ceil(now + REST);
    context.pushAfter('ProtoWorldBoss_DemonArmyTrialBattleReq', { damage, nextBattleTime: own.nextAt * 1000 });
    return { params: `${damage},${own.best}` };
  },
});

// What players ask

function info(server: GameServer, player: Player) {
  const { hurt, life } = invasion(server);
  const { best, taken, nextAt } = fighter({ server, player, now: server.now });
  return {
    addUpDamage: Math.min(hurt, life),
    sumHp: life,
    maxDamage: best,
    receiveReward: taken.join(),
    nextBattleTime: nextAt * 1000,
  };
}

on('ProtoWorldBoss_DemonArmyTrialInfoReq', (_request, { server, player }) => info(server, player));

on('ProtoWorldBoss_DemonArmyTrialRankReq', (_request, { server, player }) => {
  const { results } = invasion(server);
  const all = Object.entries(results);
  const order = rankScores(
    Object.fromEntries(all.map(([uid, { damage }]) => [uid, damage])),
    Object.fromEntries(all.map(([uid, { time }]) => [uid, time])),
  );
  return {
    demonArmyRank: order
      .map(([uid, damage], i) => ({ uid, damage, rank: i + 1 }))
      .filter(({ uid, rank }) => rank <= RANKED || uid === player.uid)
      .flatMap(({ uid, damage, rank }) => {
        const other = server.playerByUid(uid);
        if (!other) return [];
        return other.read(() => ({
          playerUid: uid,
          name: profileOf(other).name,
          icon: profileOf(other).icon,
          damage,
          rank,
          battleTime: results[uid].time,
          factionUid: legionOf({ server, player: other })?.uid ?? 0,
          headFrame: portraitOf(other, server.now),
          battleHero: heroesInTeam(other, teamOf(other, TYPE))
            .map(({ id }) => id)
            .join(),
        }));
      }),
  };
});

on('ProtoWorldBoss_DemonArmyTrialRewardReq', ({ id }, context) => {
  const { level } = invasion(context.server);
  const own = fighter(context);
  const prize = waiting(own, level).find((one) => one.id === id);
  need(prize);
  own.taken.push(id);
  give(context, prize.reward);
  return { reward: prize.reward };
});

// Whoever looks at the army sees what all do to it

const watching = new WeakSet<Player>();
const stop = ({ player }: Context) => void watching.delete(player);
on('ProtoWorldBoss_DemonArmyTrialGetIntoReq', (_request, { player }) => void watching.add(player));
on('ProtoWorldBoss_DemonArmyTrialSignOutReq', (_request, context) => stop(context));
onPlayerOffline(stop);

const told = new WeakMap<GameServer, number>();

everySecond((server) => {
  const { life, hurt } = invasion(server);
  if (Math.floor(server.now) % TOLD_EVERY || told.get(server) === life - hurt) return;
  told.set(server, life - hurt);
  for (const line of server.everyone)
    if (line.player && watching.has(line.player))
      line.push('ProtoWorldBoss_DemonArmyTrialInfoReq', info(server, line.player));
});

import type { BattleSetup } from '../../src/battle/sim/types';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { WEEK } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { MAX_TEAM_HEROES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { highestBox, BOXES } from '../../src/legion/boss/bossRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { withHoliday } from '../activities/holiday';
import { ofWeek } from '../core/weekly';
import { payBack, sellOnlyIf, useAttempts } from '../modes/attempts';
import { attributesOf, EXPERIENCE, LEVEL, POWER } from '../player/attributes';
import { needTeam } from '../battle/bans';
import { simulateBattle, onBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { councilSweeps } from '../modes/council';
import { gameDay } from '../core/daily';
import { countDeed, Deed } from '../tasks/deeds';
import { isOpen } from '../player/functions';
import type { GameServer } from '../core/GameServer';
import { on, onPlayerOffline } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { type Legion, legionByUid, legionOf, needLegion, onMembers, sendToLegion } from './legions';
import {
  owedToLeavers,
  payLegions,
  playersOf,
  RANK_PRIZES,
  sendShare,
  takenInOldRecord,
  UNCLAIMED_MAIL,
} from './legionShares';
import { addHabit } from '../lords/lords';
import type { Player } from '../core/Player';
import { fairPower } from '../player/powers';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { numberSetting, row, type Row, table } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { translate } from '../core/translation';

const BOSS_BATTLE = BattleType.COMBAT_TYPE_LEGION_BOSS;
/** `type` of a request that claims all reward boxes that are open. */
const ALL_OPEN_BOXES = 2;
/** With this many members a boss has at least twice the life. */
const MEMBERS_FOR_DOUBLE_LIFE = 18;
const DAYS_OF_HUNT = 7;
const SHOWN_LEGIONS = 50;
const THIRD_OF_A_DAY = 8 * 3600;
/** Chance that a computer player attacks a boss, in each third of a day. */
const CHANCE_TO_ATTACK = 0.35;
const MAP = 3;

/** What a legion has done to the bosses of this week. */
interface Hunt {
  boss: number;
  /** `life` is the number of victories that beat the boss, `hurt` the number so far. */
  life: number;
  hurt: number;
  day: number;
  killed: number;
  /** `today` counts the victories of all members today, `bestDay` those on the best day before. */
  today?: number;
  bestDay?: number;
  /** When the legion last attacked a boss, in server seconds. */
  struck?: number;
  injuries: Record<string, { day: number; today: number; week: number }>;
}
type Hunts = Record<string, Hunt>;

const bosses = (): Row<'FACTION_BOSS'>[] => [...table('FACTION_BOSS').values()].filter(({ show }) => show === 1);
const shareOfLife = ({ hurt, life }: Hunt) => Math.min(1, hurt / life);
/** Sorts legions by their progress against the bosses. Of legions with equal progress, the first to reach it leads. */
const byProgress = (all: Hunts) => (a: string, b: string) =>
  all[b].boss - all[a].boss || shareOfLife(all[b]) - shareOfLife(all[a]) || (all[a].struck ?? 0) - (all[b].struck ?? 0);

/** Uids of the legions that have hurt a boss, the best first. */
const hunters = (server: GameServer, all: Hunts): number[] =>
  Object.keys(all)
    .filter((uid) => all[uid].boss + all[uid].hurt > 0 && legionByUid(server, Number(uid)))
    .sort(byProgress(all))
    .map(Number);

/** How many reward boxes of a boss are open. */
const openBoxes = (hunt: Hunt, boss: number) =>
  boss < hunt.boss ? BOXES.length : boss > hunt.boss ? 0 : highestBox(100 * shareOfLife(hunt));

/** Numbers of the reward boxes that a player has emptied, by number of the boss. */
type EmptiedBoxes = Record<string, number[]>;

const boxesToTake = (hunt: Hunt, drawn: EmptiedBoxes, boss: number) =>
  BOXES.filter((site) => site <= openBoxes(hunt, boss) && !drawn[boss]?.includes(site));

const CHESTS_TITLE = translate("Chests of the legion's boss");

function takeBoxes(drawn: EmptiedBoxes, boss: number, sites: readonly number[]): string[] {
  if (sites.length) drawn[boss] = [...(drawn[boss] ?? []), ...sites];
  return sites.map((site) => bosses()[boss][`reward${site as 1}`]);
}

const takeAllBoxes = (hunt: Hunt, drawn: EmptiedBoxes): string[] =>
  bosses().flatMap((_boss, i) => takeBoxes(drawn, i, boxesToTake(hunt, drawn, i)));

function payLastWeek(server: GameServer, last: Hunts): void {
  for (const [uid, hunt] of Object.entries(last)) {
    const legion = legionByUid(server, Number(uid));
    for (const member of legion ? playersOf(legion) : [])
      sendShare(
        server,
        member,
        UNCLAIMED_MAIL,
        CHESTS_TITLE,
        mergeRewards(takeAllBoxes(hunt, boxesOf(server, member))),
      );
  }
  payLegions(server, hunters(server, last), RANK_PRIZES.boss, translate('Legions by their boss'));
}

const hunts = ofWeek('bossHunts', (): Hunts => ({}), payLastWeek);
/**
 * Emptied boxes by player uid. Must be declared after `hunts`: a new week resets both in this order, and `payLastWeek`
 * still reads the old boxes.
 */
const boxes = ofWeek('bossBoxes', (): Record<string, EmptiedBoxes> => ({}));
const boxesOf = (server: GameServer, uid: number): EmptiedBoxes =>
  (boxes(server)[uid] ??= takenInOldRecord(server, uid, 'bossBoxes', 'drawn') ?? {});

/** Victories in a day if all active members win their free attacks. */
const victoriesOfFullDay = ({ now }: GameServer, legion: Legion) =>
  playersOf(legion).filter((uid) => legion.members[uid].seen > now - WEEK).length *
  row('PURCHASE', BOSS_BATTLE)!.freetime;

/**
 * Number of victories that beat a boss. All bosses together must last for the week. Otherwise the first members would
 * beat them all, and the others could not fight.
 */
function lifeOf(
  server: GameServer,
  legion: Legion,
  boss: number,
  { today = 0, bestDay = 0 }: Partial<Hunt> = {},
): number {
  const least = (bosses()[boss]?.fights ?? 1) * (1 + Object.keys(legion.members).length / MEMBERS_FOR_DOUBLE_LIFE);
  // The best day counts, not the last one: after a quiet day many members may come again.
  const aDay = bestDay ? Math.max(bestDay, today) : victoriesOfFullDay(server, legion);
  return Math.max(least, (aDay * DAYS_OF_HUNT) / bosses().length);
}

function huntOf(server: GameServer, legion: Legion): Hunt {
  const day = gameDay(server.now);
  const hunt = (hunts(server)[legion.uid] ??= {
    boss: 0,
    life: lifeOf(server, legion, 0),
    hurt: 0,
    day,
    killed: 0,
    injuries: {},
  });
  if (hunt.day < day) {
    hunt.day = day;
    hunt.killed = 0;
    hunt.bestDay = Math.max(hunt.bestDay ?? 0, hunt.today ?? 0);
    hunt.today = 0;
  }
  return hunt;
}

owedToLeavers(({ server, player }, legion) => ({
  [CHESTS_TITLE]: takeAllBoxes(huntOf(server, legion), boxesOf(server, player.uid)),
}));

// Refunds attempts when a player leaves his legion, because he can no longer use them.
onMembers({ left: (server, _legion, { uid }) => payBack({ server }, BOSS_BATTLE, (buyer) => buyer === uid) });

const isBeaten = (hunt: Hunt) => shareOfLife(hunt) === 1;
const canBeFought = (hunt: Hunt) => !isBeaten(hunt) && hunt.killed < numberSetting(Setting.BOSSES_A_DAY);
sellOnlyIf(BOSS_BATTLE, (context) => need(canBeFought(huntOf(context.server, needLegion(context))), Text.BOSS_AWAY));

// Messages to members

function info({ server, player }: Context, legion: Legion) {
  const hunt = huntOf(server, legion);
  const drawn = boxesOf(server, player.uid);
  return {
    instId: hunt.boss,
    reward: Object.entries(drawn)
      .map(([boss, sites]) => `${boss}_${sites.join(',')}`)
      .join(':'),
    ratio: shareOfLife(hunt),
    bossInstanceData: bosses().map(({ name, heroId, drop }, instanceId) => ({
      instanceId,
      name,
      leader: heroId,
      dropItem: drop,
    })),
    battle: canBeFought(hunt),
    clearanceTimes: hunt.killed,
  };
}

/** Players who have the window of the bosses open. */
const watching = new WeakSet<Player>();

/**
 * Sends members the new state: after each attack to those who have the window open, to all others only when a box opens
 * or a boss is beaten.
 */
function sendInfo(server: GameServer, legion: Legion, isNews: boolean): void {
  sendToLegion(server, legion, (context) => {
    if (isNews || watching.has(context.player))
      context.push('ProtoFactionBoss_FactionBossGetMainInfoReq', info(context, legion));
  });
}

on('ProtoFactionBoss_FactionBossGetMainInfoReq', ({ enterInterface }, context) => {
  const legion = needLegion(context);
  if (enterInterface) watching.add(context.player);
  return info(context, legion);
});
on('ProtoFactionBoss_FactionBossExitInterfaceReq', (_request, { player }) => void watching.delete(player));
onPlayerOffline(({ player }) => void watching.delete(player));

on('ProtoFactionBoss_FactionBossGetFactionBossRankInfoReq', (_request, { server }) => {
  const all = hunts(server);
  return {
    infos: hunters(server, all)
      .slice(0, SHOWN_LEGIONS)
      .map((uid) => ({
        instId: all[uid].boss,
        factionUid: uid,
        name: legionByUid(server, uid)!.name,
        ratio: shareOfLife(all[uid]),
      })),
  };
});

on('ProtoFactionBoss_FactionBossGetInjuryRankInfoReq', (_request, context) => {
  const { server } = context;
  const { injuries } = huntOf(server, needLegion(context));
  const today = gameDay(server.now);
  return {
    infos: Object.entries(injuries)
      .flatMap(([uid, { day, today: ofDay, week }]) => {
        const player = server.playerByUid(Number(uid));
        if (!player) return [];
        const { name: playerName, icon: photo } = profileOf(player);
        return { photo, playerName, playerUid: player.uid, dayInjury: day === today ? ofDay : 0, weekInjury: week };
      })
      .sort((a, b) => b.weekInjury - a.weekInjury),
  };
});

// Attacks on the bosses

/** Counts an attack. `part` is the share of the boss's health that it has taken. */
function countAttack(striker: Pick<Context, 'server' | 'player'>, legion: Legion, part: number, injury: number): void {
  const { server } = striker;
  const { uid } = striker.player;
  const hunt = huntOf(server, legion);
  const before = openBoxes(hunt, hunt.boss);
  const today = gameDay(server.now);
  const injuries = (hunt.injuries[uid] ??= { day: today, today: 0, week: 0 });
  if (injuries.day < today) {
    injuries.day = today;
    injuries.today = 0;
  }
  injuries.today += injury;
  injuries.week += injury;
  hunt.hurt = Math.min(hunt.life, hunt.hurt + part);
  hunt.today = (hunt.today ?? 0) + part;
  hunt.struck = server.now;
  const boss = hunt.boss;
  if (isBeaten(hunt)) {
    hunt.killed++;
    if (bosses()[boss + 1])
      Object.assign(hunt, { boss: boss + 1, hurt: 0, life: lifeOf(server, legion, boss + 1, hunt) });
  }
  sendInfo(server, legion, hunt.boss !== boss || openBoxes(hunt, boss) !== before);
  if (!canBeFought(hunt)) payBack(striker, BOSS_BATTLE, (buyer) => !!legion.members[buyer]);
}

/** Attacks a boss with the saved team. Returns the battle for the client, with its result. */
function attack(context: Context, instId: number): { setup: BattleSetup; star: number; drop: string } {
  const { server, player } = context;
  const legion = needLegion(context);
  const hunt = huntOf(server, legion);
  const boss = bosses()[instId];
  need(isOpen(player, FunctionManageIdx.LEGION_BOSS) && boss);
  need(canBeFought(hunt), Text.BOSS_AWAY);
  need(instId === hunt.boss, Text.HAS_CHANGED);
  needTeam(player, BOSS_BATTLE, boss.ban);
  const level = attributesOf(player)[LEVEL];
  const enemy = { stage: `boss${boss.id}`, level, power: fairPower(level), chief: boss.heroId };
  const setup = openStage(player, BOSS_BATTLE, instId, enemy, MAP, true);
  useAttempts(context, BOSS_BATTLE);
  const { star, data } = simulateBattle(setup, player);
  const enemies = data.defArr.filter((unit) => !unit.isSummon);
  const health = enemies.reduce((sum, { maxhp }) => sum + maxhp, 0);
  // Every attack ends with stars, however much damage it has done. So the damage is computed from the remaining health.
  const left = enemies.reduce((sum, { hp }) => sum + Math.max(0, hp), 0);
  countAttack(context, legion, 1 - left / Math.max(1, health), Math.round(health - left));
  countDeed(context, Deed.FOUGHT_BOSS);
  const drop = withHoliday(context, boss.drop);
  give(context, drop);
  return { setup, star, drop };
}

onBattle(BOSS_BATTLE, {
  open(context, instId) {
    const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(context.player);
    const { setup, star, drop } = attack(context, instId);
    context.pushAfter('ProtoCampaign_CampaignBattleCallBackReq', {
      type: BOSS_BATTLE,
      instId,
      star,
      dropStr: drop,
      level,
      exp,
    });
    return setup;
  },
});

/**
 * The request names a team for each boss, beginning with number `first`: the boss that was current when the player gave
 * the order.
 */
councilSweeps.set(FBInteriorID.JTSL, {
  purchase: BOSS_BATTLE,
  sweep(context, [first, , orders = '']) {
    const { server, player } = context;
    const { boss } = huntOf(server, needLegion(context));
    const uids = splitList(splitList(orders, '|')[boss - Number(first)]);
    need(
      uids.length <= MAX_TEAM_HEROES &&
        new Set(uids).size === uids.length &&
        uids.every((uid) => Object.hasOwn(heroesOf(player), uid)),
    );
    const all = teamsOf(player);
    const saved = all[BOSS_BATTLE];
    all[BOSS_BATTLE] = uids.join();
    try {
      return attack(context, boss).drop;
    } finally {
      if (saved) all[BOSS_BATTLE] = saved;
      else delete all[BOSS_BATTLE];
    }
  },
});

addHabit(THIRD_OF_A_DAY, (computerPlayer, { server, random }) => {
  const legion = legionOf({ server, player: computerPlayer });
  if (!legion || random() > CHANCE_TO_ATTACK || !canBeFought(huntOf(server, legion))) return;
  const part = 0.3 + 0.7 * random();
  countAttack(
    { server, player: computerPlayer },
    legion,
    part,
    Math.round(part * attributesOf(computerPlayer)[POWER] * 4),
  );
});

// Rewards from the boxes of the bosses

on('ProtoFactionBoss_FactionBossDrawRewardReq', ({ instId, site, type }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  const hunt = huntOf(server, legion);
  const drawn = boxesOf(server, player.uid);
  const boss = bosses()[instId];
  const ready = boxesToTake(hunt, drawn, instId);
  const taken = type === ALL_OPEN_BOXES ? ready : ready.filter((one) => one === site);
  need(boss && taken.length);
  const reward = mergeRewards(takeBoxes(drawn, instId, taken));
  give(context, reward);
  context.push('ProtoFactionBoss_FactionBossGetMainInfoReq', info(context, legion));
  return { reward };
});

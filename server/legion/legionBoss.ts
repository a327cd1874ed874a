import type { BattleSetup } from '../../src/battle/sim/types';
import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { WEEK } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { splitList } from '../../src/core/splitList';
import { MOST_HEROES } from '../../src/core/teamPlaces';
import { Text } from '../../src/core/texts';
import { bestBox, BOXES } from '../../src/legion/boss/bossRules';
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
import { owedToLeavers, payLegions, playersOf, PRIZES, sendShare, takenBefore, UNCLAIMED } from './legionShares';
import { addHabit } from '../lords/lords';
import type { Player } from '../core/Player';
import { fairPower } from '../player/powers';
import { profileOf } from '../player/profile';
import { need } from '../core/Refusal';
import { give, together } from '../player/rewards';
import { numberSetting, row, type Row, table } from '../core/tables';
import { teamsOf } from '../heroes/teams';
import { translate } from '../core/translation';

const TYPE = BattleType.COMBAT_TYPE_LEGION_BOSS;
const ALL_READY = 2;
/** So many members double what a boss can bear at least. */
const MEMBERS = 18;
const DAYS = 7;
const RANKED = 50;
const THIRD_OF_A_DAY = 8 * 3600;
const LORD_FIGHTS = 0.35;
const MAP = 3;

/** What a legion has done to the bosses of this week. */
interface Hunt {
  boss: number;
  /** Victories that the boss can bear, and what he has borne. */
  life: number;
  hurt: number;
  day: number;
  killed: number;
  /** Victories of all members today, and on the best day before. */
  today?: number;
  bestDay?: number;
  /** When a boss was struck last. */
  struck?: number;
  injuries: Record<string, { day: number; today: number; week: number }>;
}
type Hunts = Record<string, Hunt>;

const bosses = (): Row<'FACTION_BOSS'>[] => [...table('FACTION_BOSS').values()].filter(({ show }) => show === 1);
const share = ({ hurt, life }: Hunt) => Math.min(1, hurt / life);
/** Of equals the one that came first. */
const byProgress = (all: Hunts) => (a: string, b: string) =>
  all[b].boss - all[a].boss || share(all[b]) - share(all[a]) || (all[a].struck ?? 0) - (all[b].struck ?? 0);

/** The legions that have hurt a boss, the best first. */
const hunters = (server: GameServer, all: Hunts): number[] =>
  Object.keys(all)
    .filter((uid) => all[uid].boss + all[uid].hurt > 0 && legionByUid(server, Number(uid)))
    .sort(byProgress(all))
    .map(Number);

/** Boxes of one boss that stand open now. */
const reached = (hunt: Hunt, boss: number) =>
  boss < hunt.boss ? BOXES.length : boss > hunt.boss ? 0 : bestBox(100 * share(hunt));

/** Which boxes of each boss a player has opened. */
type Drawn = Record<string, number[]>;

const waiting = (hunt: Hunt, drawn: Drawn, boss: number) =>
  BOXES.filter((site) => site <= reached(hunt, boss) && !drawn[boss]?.includes(site));

const CHESTS = translate("Chests of the legion's boss");

function takeBoxes(drawn: Drawn, boss: number, sites: readonly number[]): string[] {
  if (sites.length) drawn[boss] = [...(drawn[boss] ?? []), ...sites];
  return sites.map((site) => bosses()[boss][`reward${site as 1}`]);
}

const takeOpen = (hunt: Hunt, drawn: Drawn): string[] =>
  bosses().flatMap((_boss, i) => takeBoxes(drawn, i, waiting(hunt, drawn, i)));

function settle(server: GameServer, last: Hunts): void {
  for (const [uid, hunt] of Object.entries(last)) {
    const legion = legionByUid(server, Number(uid));
    for (const member of legion ? playersOf(legion) : [])
      sendShare(server, member, UNCLAIMED, CHESTS, together(takeOpen(hunt, boxesOf(server, member))));
  }
  payLegions(server, hunters(server, last), PRIZES.boss, translate('Legions by their boss'));
}

const hunts = ofWeek('bossHunts', (): Hunts => ({}), settle);
/** By player. They are forgotten after the hunts have been settled. */
const boxes = ofWeek('bossBoxes', (): Record<string, Drawn> => ({}));
const boxesOf = (server: GameServer, uid: number): Drawn =>
  (boxes(server)[uid] ??= takenBefore(server, uid, 'bossBoxes', 'drawn') ?? {});

/** Victories in a day, if all who still come win what they may fight for free. */
const fullDay = ({ now }: GameServer, legion: Legion) =>
  playersOf(legion).filter((uid) => legion.members[uid].seen > now - WEEK).length * row('PURCHASE', TYPE)!.freetime;

/** All bosses together last the week: else those who come first would leave nothing to the others. */
function lifeOf(
  server: GameServer,
  legion: Legion,
  boss: number,
  { today = 0, bestDay = 0 }: Partial<Hunt> = {},
): number {
  const least = (bosses()[boss]?.fights ?? 1) * (1 + Object.keys(legion.members).length / MEMBERS);
  // After a day on which few came, many may come again.
  const aDay = bestDay ? Math.max(bestDay, today) : fullDay(server, legion);
  return Math.max(least, (aDay * DAYS) / bosses().length);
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
  [CHESTS]: takeOpen(huntOf(server, legion), boxesOf(server, player.uid)),
}));

// What he has bought is of no use to him without his legion.
onMembers({ left: (server, _legion, { uid }) => payBack({ server }, TYPE, (buyer) => buyer === uid) });

const isOver = (hunt: Hunt) => share(hunt) === 1;
const canBeFought = (hunt: Hunt) => !isOver(hunt) && hunt.killed < numberSetting(Setting.BOSSES_A_DAY);
sellOnlyIf(TYPE, (context) => need(canBeFought(huntOf(context.server, needLegion(context))), Text.BOSS_AWAY));

// What members know

function info({ server, player }: Context, legion: Legion) {
  const hunt = huntOf(server, legion);
  const drawn = boxesOf(server, player.uid);
  return {
    instId: hunt.boss,
    reward: Object.entries(drawn)
      .map(([boss, sites]) => `${boss}_${sites.join(',')}`)
      .join(':'),
    ratio: share(hunt),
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

/** Who has the window of the bosses open. */
const watching = new WeakSet<Player>();

/** Watchers see every blow, the others what opens a box or ends a boss. */
function tell(server: GameServer, legion: Legion, isNews: boolean): void {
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
      .slice(0, RANKED)
      .map((uid) => ({
        instId: all[uid].boss,
        factionUid: uid,
        name: legionByUid(server, uid)!.name,
        ratio: share(all[uid]),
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

// Fights

/** `part` of a victory. */
function strike(striker: Pick<Context, 'server' | 'player'>, legion: Legion, part: number, injury: number): void {
  const { server } = striker;
  const { uid } = striker.player;
  const hunt = huntOf(server, legion);
  const before = reached(hunt, hunt.boss);
  const today = gameDay(server.now);
  const own = (hunt.injuries[uid] ??= { day: today, today: 0, week: 0 });
  if (own.day < today) {
    own.day = today;
    own.today = 0;
  }
  own.today += injury;
  own.week += injury;
  hunt.hurt = Math.min(hunt.life, hunt.hurt + part);
  hunt.today = (hunt.today ?? 0) + part;
  hunt.struck = server.now;
  const boss = hunt.boss;
  if (isOver(hunt)) {
    hunt.killed++;
    if (bosses()[boss + 1])
      Object.assign(hunt, { boss: boss + 1, hurt: 0, life: lifeOf(server, legion, boss + 1, hunt) });
  }
  tell(server, legion, hunt.boss !== boss || reached(hunt, boss) !== before);
  if (!canBeFought(hunt)) payBack(striker, TYPE, (buyer) => !!legion.members[buyer]);
}

/** The saved team attacks at once; what its battle looks like and how it ended. */
function attack(context: Context, instId: number): { setup: BattleSetup; star: number; drop: string } {
  const { server, player } = context;
  const legion = needLegion(context);
  const hunt = huntOf(server, legion);
  const boss = bosses()[instId];
  need(isOpen(player, FunctionManageIdx.LEGION_BOSS) && boss);
  need(canBeFought(hunt), Text.BOSS_AWAY);
  need(instId === hunt.boss, Text.HAS_CHANGED);
  needTeam(player, TYPE, boss.ban);
  const level = attributesOf(player)[LEVEL];
  const enemy = { stage: `boss${boss.id}`, level, power: fairPower(level), chief: boss.heroId };
  const setup = openStage(player, TYPE, instId, enemy, MAP, true);
  useAttempts(context, TYPE);
  const { star, data } = simulateBattle(setup, player);
  const enemies = data.defArr.filter((unit) => !unit.isSummon);
  const health = enemies.reduce((sum, { maxhp }) => sum + maxhp, 0);
  // Every attack upon it ends with stars.
  const left = enemies.reduce((sum, { hp }) => sum + Math.max(0, hp), 0);
  strike(context, legion, 1 - left / Math.max(1, health), Math.round(health - left));
  countDeed(context, Deed.FOUGHT_BOSS);
  const drop = withHoliday(context, boss.drop);
  give(context, drop);
  return { setup, star, drop };
}

onBattle(TYPE, {
  open(context, instId) {
    const { [LEVEL]: level, [EXPERIENCE]: exp } = attributesOf(context.player);
    const { setup, star, drop } = attack(context, instId);
    context.pushAfter('ProtoCampaign_CampaignBattleCallBackReq', {
      type: TYPE,
      instId,
      star,
      dropStr: drop,
      level,
      exp,
    });
    return setup;
  },
});

/** The order names a team for each boss, from the present one on. */
councilSweeps.set(FBInteriorID.JTSL, {
  purchase: TYPE,
  sweep(context, [first, , orders = '']) {
    const { server, player } = context;
    const { boss } = huntOf(server, needLegion(context));
    const uids = splitList(splitList(orders, '|')[boss - Number(first)]);
    need(
      uids.length <= MOST_HEROES &&
        new Set(uids).size === uids.length &&
        uids.every((uid) => Object.hasOwn(heroesOf(player), uid)),
    );
    const all = teamsOf(player);
    const saved = all[TYPE];
    all[TYPE] = uids.join();
    try {
      return attack(context, boss).drop;
    } finally {
      if (saved) all[TYPE] = saved;
      else delete all[TYPE];
    }
  },
});

addHabit(THIRD_OF_A_DAY, (lord, { server, random }) => {
  const legion = legionOf({ server, player: lord });
  if (!legion || random() > LORD_FIGHTS || !canBeFought(huntOf(server, legion))) return;
  const part = 0.3 + 0.7 * random();
  strike({ server, player: lord }, legion, part, Math.round(part * attributesOf(lord)[POWER] * 4));
});

// Boxes

on('ProtoFactionBoss_FactionBossDrawRewardReq', ({ instId, site, type }, context) => {
  const { server, player } = context;
  const legion = needLegion(context);
  const hunt = huntOf(server, legion);
  const drawn = boxesOf(server, player.uid);
  const boss = bosses()[instId];
  const ready = waiting(hunt, drawn, instId);
  const taken = type === ALL_READY ? ready : ready.filter((one) => one === site);
  need(boss && taken.length);
  const reward = together(takeBoxes(drawn, instId, taken));
  give(context, reward);
  context.push('ProtoFactionBoss_FactionBossGetMainInfoReq', info(context, legion));
  return { reward };
});

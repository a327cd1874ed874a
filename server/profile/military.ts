import { onBonus, onTeamSkills } from '../player/bonuses';
import { gameDay } from '../core/daily';
import { giveFrames } from '../player/frames';
import { on } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give, pay, parseRewards } from '../player/rewards';
import { readProps } from '../../src/core/readProps';
import { row, table } from '../core/tables';
import { sendHeroProps } from '../heroes/heroUpdates';

// The player's military rank. Each rank has stars, which he earns by paying. Ranks and stars strengthen his heroes.

const DOUBLE_CHANCE = 0.1;
const MARSHAL_RANK = 2;
const MARSHAL_FRAME = '3:29005:1';

/** The rank that an id of `MILITARY` belongs to. Its last two digits are the stars within the rank. */
const rankOf = (militaryId: number) => Math.floor(militaryId / 100);

interface Military {
  id: number;
  exp: number;
  /** Ranks whose reward was claimed today. */
  taken: number[];
  day: number;
}

export const rankOfPlayer = (player: Player) =>
  player.slice<Military>('military', () => ({ id: 100, exp: 0, taken: [], day: 0 }));

const experienceFor = (cost: string) =>
  parseRewards(cost).reduce((sum, { id, count }) => sum + Number(row('ITEM', id)?.data ?? 0) * count, 0);

/**
 * The bonus of the player's current star, and a part of the next star's bonus for each step that he has already taken
 * towards it.
 */
onBonus('heroes', (player) => {
  const { id, exp } = rankOfPlayer(player);
  const star = row('MILITARY', id);
  if (!star) return '';
  const steps = exp && exp / experienceFor(star.upCost);
  const added = readProps(star.add_range).map(
    ({ key, share, flat, kind }) => `${key}_${share * steps}_${flat * steps}_${kind}`,
  );
  return [star.prop, ...(steps ? added : [])].join(',');
});
onTeamSkills((player) => {
  const reached = [...table('MILITARY').values()].filter(({ id, skill }) => skill && id <= rankOfPlayer(player).id);
  return Object.fromEntries(reached.map(({ skill, skilllv }) => [skill, skilllv]));
});

/** The player's military rank. The daily rewards can be claimed again when a new day begins. */
function militaryToday(player: Player, now: number): Military {
  const military = rankOfPlayer(player);
  const day = gameDay(now);
  if (military.day < day) {
    military.day = day;
    military.taken = [];
  }
  return military;
}

on('ProtoPlayer_PlayerMilitaryInfoReq', (_request, { player, now }) => {
  const { id, exp, taken } = militaryToday(player, now);
  return {
    nowId: id,
    nowExp: exp,
    reward: Array.from({ length: rankOf(id) }, (_, i) => (taken.includes(i + 1) ? 0 : 1)).join(','),
  };
});

on('ProtoPlayer_PlayerUpgradeMilitaryReq', (_request, context) => {
  const military = militaryToday(context.player, context.now);
  const now = row('MILITARY', military.id);
  need(now?.upCost);
  const cost = now.upCost;
  pay(context, cost);

  const hasAllStars = !row('MILITARY', military.id + 1);
  if (hasAllStars) {
    // The next rank begins without stars.
    military.id = 100 * (rankOf(military.id) + 1);
    military.exp = 0;
    if (rankOf(military.id) === MARSHAL_RANK) giveFrames(context, MARSHAL_FRAME);
    sendHeroProps(context, Object.values(heroesOf(context.player)));
    return { nowId: military.id, nowExp: 0, crit: 0 };
  }

  const lucky = Math.random() < DOUBLE_CHANCE;
  military.exp += experienceFor(cost) * (lucky ? 2 : 1);
  if (military.exp >= now.exp) {
    military.id++;
    military.exp = 0;
  }
  sendHeroProps(context, Object.values(heroesOf(context.player)));
  return { nowId: military.id, nowExp: military.exp, crit: lucky ? 1 : 0 };
});

on('ProtoPlayer_PlayerMilitaryDayRewardReq', ({ id }, context) => {
  const own = militaryToday(context.player, context.now);
  const rank = rankOf(id);
  need(rank >= 1 && rank <= rankOf(own.id) && !own.taken.includes(rank));
  own.taken.push(rank);
  give(context, row('MILITARY', 100 * rank)?.dailyReward ?? '');
  return { id };
});

/*
 * Builds the rankings of players that clients can look up or search. RANKINGS turns a player into
 * a score and the columns to show, inOrder sorts those, and ranking makes them into places and
 * cuts the list. No order is kept: each request works it out afresh from the server's players.
 * powerRank gives other code a single place from the same order.
 */
import { reputationStage } from '../../src/player/rules';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/proto/gen/messages';
import { attributes, EXPERIENCE, LEVEL } from '../attributes';
import type { Context } from '../Context';
import { frames } from '../frames';
import { on } from '../handlers';
import { type Hero, heroes, heroPower } from '../heroes';
import type { Player } from '../Player';
import { profile } from '../profile';
import { row, table } from '../tables';
import { clearedCities } from './campaign';
import { teamPower } from './login';
import { rankOfPlayer } from './military';
import { reputation } from './reputation';

/** What counts, the more important first, and what the ranking shows beside the name. */
interface Standing {
  /**
   * Compared from left to right; a later number only decides between equals.
   */
  score: number[];
  columns: (string | number)[];
  /** Of whom it speaks, where it is not the lord himself. */
  about?: number;
}

const POWER = 101;
const MOST = 100;
const SERVER_ID = 1;

/** Nothing for those who have nothing to show. */
const RANKINGS: Record<number, (player: Player) => Standing | null> = {
  [POWER]: (player) => {
    const power = teamPower(player);
    return { score: [power], columns: [power] };
  },
  102: (player) => {
    const { [LEVEL]: level, [EXPERIENCE]: experience } = attributes(player);
    return { score: [level, experience], columns: [level] };
  },
  // The stage leads and exp separates players within it; the level is only shown.
  103: (player) => {
    const { level, exp } = reputation(player);
    return { score: [reputationStage([...table('REPUTATION').values()], level, exp), exp], columns: [level] };
  },
  104: (player) => {
    const { id, exp } = rankOfPlayer(player);
    return { score: [id, exp], columns: [String(row('MILITARY', id)?.name ?? '')] };
  },
  301: (player) => bestHero(player, (hero) => heroPower(hero, player)),
  302: (player) => bestHero(player, (hero) => hero.star),
  401: (player) => {
    const cities = clearedCities(player);
    return cities ? { score: [cities], columns: [cities] } : null;
  },
};

/**
 * The player must own at least one hero; of equal ones the first in the record wins, as sort is
 * stable.
 */
function bestHero(player: Player, value: (hero: Hero) => number): Standing {
  const [best] = Object.values(heroes(player))
    .map((hero) => ({ hero, score: value(hero) }))
    .sort((a, b) => b.score - a.score);
  return {
    score: [best.score],
    columns: [String(row('HERO', best.hero.id)?.name ?? ''), best.score],
    about: best.hero.id,
  };
}

type Place = Init<Messages['ProtoActivity.TemplateRank']>;

/**
 * at counts from 0, rank from 1. The name and the columns share one text, such as 'Name:12' for
 * level 12 in ranking 102.
 */
function placeOf(player: Player, { columns, about }: Standing, at: number, now: number): Place {
  const { name, icon } = profile(player);
  return {
    rank: at + 1,
    playerUid: player.uid,
    icon,
    headFrame: String(frames(player, now).worn),
    lv: attributes(player)[LEVEL],
    serverId: SERVER_ID,
    param: [name, ...columns].join(':'),
    addData: about ? String(about) : '',
  };
}

/** The ranked ones in their order; among equals whoever came first. */
function inOrder(players: Player[], type: number): { player: Player; standing: Standing }[] {
  // The first difference that isn't 0 decides: [30, 500] against [30, 800] gives 0, then 300, so
  // the second goes ahead. With all equal, the lower uid leads.
  return players
    .flatMap((player) => {
      const standing = RANKINGS[type](player);
      return standing ? [{ player, standing }] : [];
    })
    .sort(
      (a, b) =>
        a.standing.score.reduce((found, score, i) => found || b.standing.score[i] - score, 0) ||
        a.player.uid - b.player.uid,
    );
}

/** A player's place among all lords by power. */
export function powerRank({ server }: Context, player: Player): number {
  // findIndex gives -1 for a player outside the list, which makes the place 0.
  return inOrder(server.players, POWER).findIndex((one) => one.player === player) + 1;
}

/** The first places, or those whose names hold a text; and the asker's own. */
function ranking(
  { server, player, now }: Context,
  type: number,
  most = MOST,
  named = '',
): Init<Messages['ProtoActivity.TemplateRanks']> {
  const order = inOrder(server.players, type);
  // Places are made before the search narrows the list, so a lord found at place 37 still shows
  // rank 37.
  const places = order.map((one, at) => placeOf(one.player, one.standing, at, now));
  const wanted = order.flatMap((one, at) =>
    profile(one.player).name.toLowerCase().includes(named.toLowerCase()) ? [places[at]] : [],
  );
  // own comes from the full order, whatever the search or limit, and is undefined if the player
  // has no standing.
  return {
    type,
    templateRank: wanted.slice(0, Math.min(most, MOST)),
    own: places[order.findIndex((one) => one.player === player)],
  };
}

/** Those of legions and contests have no entries yet. */
on('ProtoActivity_ActivityGetRankReq', ({ rankType, count, serverId }, context) => {
  // A request without a serverId means this server.
  const here = Object.hasOwn(RANKINGS, rankType) && (!serverId || serverId === SERVER_ID);
  // A count of 0 asks for the default 100. An unsupported type comes back without places, >>> 0
  // turning it into an unsigned number.
  return { rankType, rank: here ? ranking(context, rankType, count || MOST) : { type: rankType >>> 0 } };
});

on('ProtoActivity_ActivitySearchRankReq', ({ name }, context) => ({ rank: ranking(context, POWER, MOST, name) }));

// Every lord can be called to the court.
on('ProtoActivity_ActivityMinisterRankReq', (_request, context) => ({ rank: ranking(context, POWER) }));
on('ProtoActivity_ActivitySearchMinisterRankReq', ({ name }, context) => ({
  rank: ranking(context, POWER, MOST, name),
}));

import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/proto/gen/messages';
import { attributes, LEVEL } from '../attributes';
import type { Context } from '../Context';
import { frames } from '../frames';
import { on } from '../handlers';
import type { Player } from '../Player';
import { profile } from '../profile';
import { teamPower } from './login';

/** Lords by the power of their five strongest heroes. */
const POWER = 101;
const MOST = 100;
const SERVER_ID = 1;

type Place = Init<Messages['ProtoActivity.TemplateRank']>;

function placeOf(player: Player, at: number, now: number): Place {
  const { name, icon } = profile(player);
  return {
    rank: at + 1, playerUid: player.uid, icon, headFrame: String(frames(player, now).worn), lv: attributes(player)[LEVEL], serverId: SERVER_ID,
    param: `${name}:${teamPower(player)}`,
  };
}

/** The first places, or those whose names hold a text; and the asker's own. */
function byPower({ server, player, now }: Context, most = MOST, named = ''): Init<Messages['ProtoActivity.TemplateRanks']> {
  const power = new Map(server.players.map((one) => [one, teamPower(one)]));
  const order = [...power.keys()].sort((a, b) => power.get(b)! - power.get(a)! || a.uid - b.uid);
  const places = order.map((one, at) => placeOf(one, at, now));
  const wanted = order.flatMap((one, at) => (profile(one).name.toLowerCase().includes(named.toLowerCase()) ? [places[at]] : []));
  return { type: POWER, templateRank: wanted.slice(0, Math.min(most, MOST)), own: places[order.indexOf(player)] };
}

/** Others than that of power have no entries yet. */
on('ProtoActivity_ActivityGetRankReq', ({ rankType, count, serverId }, context) => {
  const here = rankType === POWER && (!serverId || serverId === SERVER_ID);
  return { rankType, rank: here ? byPower(context, count || MOST) : { type: rankType >>> 0 } };
});

on('ProtoActivity_ActivitySearchRankReq', ({ name }, context) => ({ rank: byPower(context, MOST, name) }));

// Every lord can be called to the court.
on('ProtoActivity_ActivityMinisterRankReq', (_request, context) => ({ rank: byPower(context) }));
on('ProtoActivity_ActivitySearchMinisterRankReq', ({ name }, context) => ({ rank: byPower(context, MOST, name) }));

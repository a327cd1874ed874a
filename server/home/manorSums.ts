import { rootOf } from '../../src/home/techRules';
import type { Player } from '../core/Player';
import { afterEachAnswer, on } from '../core/handlers';
import { bonusesOf } from '../player/bonuses';
import { citySums, techSums } from './citySums';
import { settleHome } from './settleHome';

// Requests for the sums of what all buildings and technologies of the home city bring.

on('ProtoPropertyS_PropertySGetInfoReq', (_request, context) => {
  settleHome(context);
  return { propertySInfo: citySums(context.player) };
});

/** The bonuses for the city at the time of the last message to each player. */
const sentBonuses = new WeakMap<Player, string>();

/** Heroes and legion posts change the city's production, so send its sums whenever these bonuses change. */
afterEachAnswer((context) => {
  const { player } = context;
  const bonuses = bonusesOf(player, 'city');
  const sentBefore = sentBonuses.get(player);
  if (sentBefore === bonuses) return;
  sentBonuses.set(player, bonuses);
  if (sentBefore !== undefined)
    context.pushAfter('ProtoPropertyS_PropertySUpdateReq', { propertySInfo: citySums(player) });
});

/** All technologies of a tree. `techTreeId` is the id of the tree or of one of its technologies. */
on('ProtoPropertyS_PropertySTechInfoReq', ({ techTreeId }, context) => {
  settleHome(context);
  const isTree = techTreeId < 100;
  const tree = isTree ? techTreeId : rootOf(techTreeId);
  return { techAttr: techSums(context.player, (id) => rootOf(id) === tree) };
});

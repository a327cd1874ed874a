/*
 * Tells the client which function rewards the player has claimed, and gives each of them once,
 * when its function is open.
 */
import { Text } from '../../src/core/texts';
import { isOpen } from './functions';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from './rewards';
import { row } from '../core/tables';

const claimedIds = (player: Player): number[] => player.slice('functionRewards', () => ({ ids: [] as number[] })).ids;

on('ProtoPlayer_PlayerFunctionLvRewardReq', (_request, { player }) => ({ ids: claimedIds(player) }));

on('ProtoPlayer_PlayerGetFunctionRewardReq', ({ id }, context) => {
  const target = row('FUNCTION_LV', id);
  const ids = claimedIds(context.player);
  // An unknown id, a function without a reward, a closed function and a second claim all get the
  // same refusal, before the id is recorded.
  need(target?.targetReward && isOpen(context.player, id) && !ids.includes(id), Text.NOT_OPEN);
  ids.push(id);
  give(context, target.targetReward);
  return { id };
});

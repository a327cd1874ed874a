import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { onVictory } from '../battle/battles';
import type { Context } from '../core/Context';
import { Deed, deedCountsOf } from '../tasks/deeds';
import { afterEachReply, onLogin } from '../core/handlers';
import type { Player } from '../core/Player';
import { type Row } from '../core/tables';

// Counts what the roads of diligence ask for: victories by mode, and deeds of other kinds, which `tasks/deeds` counts
// for all features. The client gets all counts after the login, and again after each reply that has changed one.

const MODES: Record<number, FunctionManageIdx | undefined> = {
  [BattleType.COMBAT_TYPE_FB_WJSL]: FunctionManageIdx.INSTANCE_WJSL,
  [BattleType.COMBAT_TYPE_FB_YXYZ]: FunctionManageIdx.INSTANCE_YXYZ,
  [BattleType.COMBAT_TYPE_FB_BZLL]: FunctionManageIdx.INSTANCE_BZLL,
};

const victoriesByMode = (player: Player) => player.slice<Record<number, number>>('winsByMode', () => ({}));

onVictory(({ player }, type) => {
  const mode = MODES[type];
  if (mode) victoriesByMode(player)[mode] = (victoriesByMode(player)[mode] ?? 0) + 1;
});

/** How often the player has done what a road counts: victories in a mode, or deeds of one kind. */
export const timesDone = (player: Player, { type, funType, function: mode }: Row<'DILIGENCETYPE'>) =>
  (funType ? victoriesByMode(player)[mode] : deedCountsOf(player)[type]) ?? 0;

/** Message that each client received last, as JSON. */
const lastSentCounts = new WeakMap<Player, string>();

/** Counts in the format of the clients. */
const countsMessage = (counts: Record<number, number>) => ({ scdata: { ...counts } });

/** Sends how often the player has done each deed, and his victories by mode. Sends nothing if they are unchanged. */
function sendDeedCounts(context: Context): void {
  const { player } = context;
  const message = {
    data: countsMessage(deedCountsOf(player)),
    // Victories are also counted by mode.
    scdata: { [Deed.BATTLE_WON]: countsMessage(victoriesByMode(player)) },
  };
  const messageText = JSON.stringify(message);
  const isUnchanged = messageText === lastSentCounts.get(player);
  if (isUnchanged) return;
  lastSentCounts.set(player, messageText);
  context.pushAfter('ProtoPlayer_PlayerAccumulateReq', message);
}

onLogin((context) => {
  lastSentCounts.delete(context.player);
  sendDeedCounts(context);
});
afterEachReply((context) => lastSentCounts.has(context.player) && sendDeedCounts(context));

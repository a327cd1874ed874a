import { AutoState } from '../../src/citywar/AutoState';
import { Text, type TextId } from '../../src/core/texts';
import type { AutoRun } from './autoOrders';
import type { GameServer } from '../core/GameServer';
import { changeGroup, type Group, groupsOf } from '../troops/groups';
import type { Player } from '../core/Player';
import { sendStores, addJournalEntry, storeOf } from './autoRewards';

// Troop groups with automatic orders, which continue while their player is offline. `beginRun` gives orders to a group,
// and `endRun` ends them. In between, `everyRun` returns the group, and `autoDispatch` runs its orders every second.
// `autoRewards` keeps what the group earns.

// Players whose groups have automatic orders

const playersWithRuns = (server: GameServer) => server.world.slice('autoRuns', () => ({ players: [] as number[] }));

export const autoGroupsOf = (player: Player, state: AutoState): Group[] =>
  Object.values(groupsOf(player).all).filter(({ auto }) => auto?.state === state);

/** Gives automatic orders to a group. From now on `everyRun` returns it. */
export function beginRun(server: GameServer, player: Player, group: Group, run: AutoRun): void {
  const { players } = playersWithRuns(server);
  if (!players.includes(player.uid)) players.push(player.uid);
  changeGroup(server, player, group, { auto: run });
}

/** Every group with automatic orders, and its player. */
export function everyRun(server: GameServer): { player: Player; group: Group; run: AutoRun }[] {
  const record = playersWithRuns(server);
  const runs = record.players.flatMap((uid) => {
    const player = server.playerByUid(uid);
    if (!player) return [];
    const groups = Object.values(groupsOf(player).all);
    return groups.flatMap((group) => (group.auto ? [{ player, group, run: group.auto }] : []));
  });
  // Forgets the players whose groups have no orders any more.
  const playersLeft = new Set(runs.map(({ player }) => player.uid));
  if (playersLeft.size < record.players.length) record.players = [...playersLeft];
  return runs;
}

/** Ends the automatic orders of a group. The group stays where it is. `why`: text for the journal; 0 for no entry. */
export function endRun(server: GameServer, player: Player, group: Group, why: TextId = 0): void {
  const { auto } = group;
  if (!auto) return;
  changeGroup(server, player, group, { auto: null });
  // The rewards that the client expects of automatic marches no longer include this one.
  if (auto.field?.isOut) sendStores(server, player);
  if (why) addJournalEntry(server, player, auto.state, why, [group.name]);
}

const IS_BACK_TEXT = 109106;
const WAS_DEFEATED_TEXT = 109107;

/**
 * Called when a group returns from a march on the field map. If automatic orders had started the march, its goods are
 * kept until the player claims them, and the function returns true. `storeSize`: the number of marches whose goods can
 * be kept.
 */
export function endAutoMarch(
  server: GameServer,
  player: Player,
  group: Group,
  { goods, isBeaten, storeSize }: { goods: string; isBeaten: boolean; storeSize: number },
): boolean {
  const { auto } = group;
  // The player has sent the group himself.
  if (!auto?.field?.isOut) return false;
  const { field: orders } = auto;
  orders.isOut = false;
  const text = isBeaten ? WAS_DEFEATED_TEXT : IS_BACK_TEXT;
  addJournalEntry(server, player, AutoState.RMAP, text, [group.name, ...orders.goal], goods);
  // `addJournalEntry` has already sent the stores if the march carries goods.
  if (!goods) sendStores(server, player);
  const reasonToEnd = endAfterMarch(player, auto, isBeaten, storeSize);
  if (reasonToEnd) endRun(server, player, group, reasonToEnd);
  return true;
}

/** Id of the text that says why a group's orders end after this march; 0 if they continue. */
function endAfterMarch(player: Player, { left, field }: AutoRun, isBeaten: boolean, storeSize: number): TextId {
  const isLastMarch = left <= 0 || (isBeaten && !field!.failContinue);
  if (isLastMarch) return Text.ORDERS_ENDED;
  const isStoreFull = storeOf(player, AutoState.RMAP).count >= storeSize;
  return isStoreFull ? Text.HOME_WITH_FULL_STORE : 0;
}

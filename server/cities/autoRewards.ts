import { AutoState } from '../../src/citywar/AutoState';
import { type TextId } from '../../src/core/texts';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import type { GameServer } from '../core/GameServer';
import type { Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { mergeRewards } from '../player/rewards';

// What troop groups with automatic orders have earned, kept until the player claims it, and the journal of what they
// did. There is one store for the orders in cities, and one for those on the field map.

const LONGEST_JOURNAL = 100;

interface Store {
  rewards: string;
  /** How often rewards were added since the player last claimed them. */
  count: number;
  journal: Init<Messages['ProtoGroups.AutoGroupLog']>[];
}

const stores = (player: Player): Record<number, Store> => player.slice('autoRuns', () => ({}));

export function storeOf(player: Player, state: AutoState): Store {
  return (stores(player)[state] ??= { rewards: '', count: 0, journal: [] });
}

/**
 * Returns the rewards that a player's current marches will bring. The field map sets this function by
 * `setExpectedRewards`.
 */
let expectedRewards: (server: GameServer, player: Player) => string = () => '';
export const setExpectedRewards = (rule: typeof expectedRewards): void => void (expectedRewards = rule);

/**
 * What groups with automatic orders have earned, for the player's client. The fields `qh…` and `qH…` are about the
 * field map, the others about cities.
 */
export function storeRecord(server: GameServer, player: Player) {
  const inCities = storeOf(player, AutoState.CITY);
  const onField = storeOf(player, AutoState.RMAP);
  return {
    rewards: inCities.rewards,
    qHRewardStr: onField.rewards,
    qHExpectedRewardStr: expectedRewards(server, player),
    cityAwardNum: inCities.count,
    qhAwardNum: onField.count,
  };
}

export const sendStores = (server: GameServer, player: Player): void =>
  changePlayer(server, player, (context) =>
    context.push('ProtoGroups_GroupsUpdateAutoInfoReq', storeRecord(server, player)),
  );

/**
 * Adds an entry to the journal of automatic orders, and its rewards to those that the player can claim. `values`: what
 * the text with the id `text` names.
 */
export function addJournalEntry(
  server: GameServer,
  player: Player,
  state: AutoState,
  text: TextId,
  values: (string | number)[],
  rewardStr = '',
  time = server.now,
): void {
  const store = storeOf(player, state);
  const entry = { landId: text, params: values.join(','), changeTime: Math.floor(time), rewardStr };
  store.journal = [entry, ...store.journal].slice(0, LONGEST_JOURNAL);
  if (rewardStr) {
    store.rewards = mergeRewards([store.rewards, rewardStr].filter(Boolean));
    store.count++;
  }
  changePlayer(server, player, (context) => {
    context.push('ProtoGroups_GroupsAddAutoLogReq', { type: state, log: entry });
    if (rewardStr) context.push('ProtoGroups_GroupsUpdateAutoInfoReq', storeRecord(server, player));
  });
}

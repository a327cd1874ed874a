import { ACTIVITY_TAB } from '../../src/core/ACTIVITY_TAB';
import { GameDataConfig } from '../../src/core/GameDataConfig';
import { Text } from '../../src/core/texts';
import { rowsOf } from '../activities/schedule';
import { onActivity, rewardStatus } from '../activities/state';
import { attributesOf, LEVEL } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import { need } from '../core/Refusal';
import { type Row } from '../core/tables';
import { byId } from './offerRecords';

// The growth fund: a player who has bought it gets a reward at each of certain levels. The id of a row is the level
// that it requires.

const fundOwners = ({ world }: GameServer) => world.slice('fundOwners', () => ({ count: 0 }));

/** The key under which clients look for the number of owners. It ends with the `type` of the last row. */
const ownersKeyOf = (fundRows: readonly Row<'Fund_2'>[]): string => `globalfund${fundRows.at(-1)?.type}`;

onActivity(ACTIVITY_TAB.ACTIVITY_FUND, {
  /** Shows the reward of each level, whether the player has bought the fund, and how many players have. */
  show({ player, server }, run, { taken, counters }) {
    const fundRows = [...rowsOf(run, 'Fund_2').values()];
    const level = attributesOf(player)[LEVEL];
    const stateOf = (neededLevel: number) => ({
      proc: String(Math.min(level, neededLevel)),
      totalproc: String(neededLevel),
      status: rewardStatus(!!taken[neededLevel], level >= neededLevel),
    });
    const isBought = counters.isBuy ?? 0;
    return {
      rows: byId(fundRows.map(({ id: neededLevel }) => [neededLevel, stateOf(neededLevel)])),
      counters: { fund2: isBought, [ownersKeyOf(fundRows)]: fundOwners(server).count },
    };
  },
  products: [GameDataConfig.ACTIVITY_FUND_BIG_2],
  /** Sells the fund, which is needed to claim its rewards. */
  sell({ server }, run, { counters }, product) {
    need(product.id === GameDataConfig.ACTIVITY_FUND_BIG_2 && !counters.isBuy, Text.BOUGHT);
    return {
      name: run.plan.name,
      // Runs when the player has paid.
      credit() {
        counters.isBuy = 1;
        fundOwners(server).count++;
      },
    };
  },
  claim({ player }, run, { taken, counters }, id) {
    const level = attributesOf(player)[LEVEL];
    const step = rowsOf(run, 'Fund_2').get(String(id));
    need(step && counters.isBuy && level >= id && !taken[id], Text.NOT_REACHED);
    taken[id] = 1;
    return { row: id, reward: step.rewards };
  },
});

import { strongestTeam } from '../../server/heroes/teams';
import { type NpcTeam } from '../../src/battle/rules';
import type { BattleSetup } from '../../src/battle/sim/types';
import { BattleType } from '../../src/core/BattleType';
import { fightUntilLoss, useAllBooks } from '../pace/firstLoss';
import type { Bot } from '../pace/Bot';
import { openWorld } from '../pace/world';
import { siegeOf } from '../../server/battle/battleSetup';

// Simulates players for some weeks. Their teams are the testers, against which opponents are measured.

const PLAYED_DAYS = 30;
const SEEDS = [1, 2, 3, 4];

/** A simulated player's team before one of his battles. */
export interface Tester {
  /** Power that the game shows for this team. */
  power: number;
  side: Pick<BattleSetup, 'atkInfos' | 'atkBaseArr'>;
}

/**
 * Simulates players and returns, for each of them, his team before each battle. The opponents are measured against
 * these teams, since random teams would differ from those of real players.
 */
export async function simulateTesters(missedShare: number): Promise<Tester[][]> {
  const teamsOfPlayers: Tester[][] = [];
  for (const seed of SEEDS) {
    const { server, bots, goTo } = await openWorld(seed);
    for (const bot of bots) {
      const teams: Tester[] = [];
      teamsOfPlayers.push(teams);
      bot.missedShare = missedShare;
      const { battle } = bot;
      // Before each battle, the bot's team at that time is added to the testers.
      bot.battle = (type, instId) => {
        teams.push(testerOf(bot));
        return battle.call(bot, type, instId);
      };
    }
    for (let day = 0; day < PLAYED_DAYS; day++)
      for (const bot of bots)
        bot.habits.hours.forEach((hour, visit) => {
          goTo(day, hour);
          const isFirstToday = visit === 0;
          bot.play(isFirstToday);
        });
    await server.close();
  }
  return teamsOfPlayers;
}

/** A player who has lost a battle for the first time and has then used his experience books, as the game advises. */
export async function simulateFirstLoss(): Promise<Tester> {
  const { server, bots } = await openWorld(SEEDS[0]);
  const [bot] = bots;
  fightUntilLoss(bot);
  useAllBooks(bot);
  const tester = testerOf(bot);
  await server.close();
  return tester;
}

function testerOf({ player, power }: Bot): Tester {
  const anyOpponent: NpcTeam = { stage: '', level: 1, power: 1 };
  const { atkInfos, atkBaseArr } = siegeOf(player, strongestTeam(player), anyOpponent, BattleType.COMBAT_TYPE_ZX);
  return { power, side: { atkInfos, atkBaseArr } };
}

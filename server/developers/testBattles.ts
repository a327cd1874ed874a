import type { BattleSetup } from '../../src/battle/sim/types';
import { simulateBattle } from '../battle/battleResults';
import { allOrNothing } from '../core/atOnce';
import type { Context } from '../core/Context';
import { handlerOf } from '../core/handlers';
import { need } from '../core/Refusal';
import { onSign } from '../player/signs';

const BATTLES_PER_TEST = 10;

/** Carries the result out of a change that is rolled back. */
class TestResult {
  constructor(readonly text: string) {}
}

/**
 * While a developer tests battles, his client requests this in place of each battle: the battle is computed ten times
 * with other random numbers, and the client logs the results.
 */
onSign('testBat10', (battle, context) => {
  need(context.server.forDevelopers);
  const { type, bfid: instId, params = '' } = JSON.parse(battle) as { type: number; bfid: number; params?: string };
  const results = Array.from({ length: BATTLES_PER_TEST }, () => resultOf(context, { type, instId, params }));
  return Object.fromEntries(results.map((result, i) => [`testBat${i}`, result]));
});

/** Computes a battle, and takes back what its start has changed, such as the attempts left. */
function resultOf(context: Context, battle: { type: number; instId: number; params: string }): string {
  try {
    allOrNothing(() => {
      const setup = handlerOf('ProtoCampaign_CampaignBatValidReq')!(battle as never, context) as BattleSetup;
      throw new TestResult(simulateBattle(setup).result);
    });
  } catch (error) {
    if (error instanceof TestResult) return error.text;
    throw error;
  }
  return '';
}

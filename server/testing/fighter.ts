import { vi } from 'vitest';
import type { BattleType } from '../../src/core/BattleType';
import type { RequestName } from '../../src/proto/Proto';
import { allOrNothing } from '../core/atOnce';
import type { Push } from '../core/Context';
import { handlerOf, runBeforeHandlers } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { settleEndedPeriods } from '../core/periods';
import { Refusal } from '../core/Refusal';
import { testPlayer } from './lord';

export interface Answer {
  refused?: boolean;
  // Each request has a reply of its own.
  reply: any;
  pushed: Push[];
}

/** A player strong enough for every stage, in a world where time passes as the test says. */
export function fighter() {
  const { player, server, context: newContext } = testPlayer({ level: 60 });
  for (const hero of Object.values(heroesOf(player))) {
    hero.level = 100;
    hero.star = 10;
  }
  // Battles are named after the moment, and by their name goes their luck.
  let moment = 1_800_000_000_000;
  vi.spyOn(Date, 'now').mockImplementation(() => moment++);
  // The reports carry no proof; the server's own battles count.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const ask = (name: RequestName, request: object = {}): Answer => {
    const context = newContext();
    settleEndedPeriods(context.server);
    try {
      runBeforeHandlers(name, context, request);
      const reply = allOrNothing(() => handlerOf(name)!(request as never, context)) ?? {};
      return { reply, pushed: [...context.before, ...context.after] };
    } catch (error) {
      if (error instanceof Refusal) return { refused: true, reply: {}, pushed: [] };
      throw error;
    }
  };
  /** Stars of the battle, or 'closed' when the server does not let him in. */
  const fight = (type: BattleType, instId: number, params = ''): number | 'closed' => {
    if (ask('ProtoCampaign_CampaignBatValidReq', { type, instId, params }).refused) return 'closed';
    return ask('ProtoCampaign_CampaignBattleCallBackReq', { type, instId, star: 3, validStr: 'x' }).reply.star;
  };
  return { player, server, ask, fight };
}

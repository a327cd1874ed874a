import { vi } from 'vitest';
import type { BattleType } from '../../src/core/BattleType';
import type { Init } from '../../src/proto/codec';
import type { Request, RequestName } from '../../src/proto/Proto';
import type { Push } from '../core/Context';
import { heroesOf } from '../heroes/heroes';
import { Refusal } from '../core/Refusal';
import { type Answer, replyTo } from './answerOf';
import { testPlayer } from './testPlayer';

interface Outcome<N extends RequestName> {
  refused?: boolean;
  reply: Answer<N>;
  pushed: Push[];
}

/** A player who is strong enough for every stage, in a world whose time is set by the test. */
export function fighter() {
  const { player, server, context: newContext } = testPlayer({ level: 60 });
  for (const hero of Object.values(heroesOf(player))) {
    hero.level = 100;
    hero.star = 10;
  }
  // The time of a battle is part of its name, and the name determines its random numbers. So each battle gets another
  // time.
  let moment = 1_800_000_000_000;
  vi.spyOn(Date, 'now').mockImplementation(() => moment++);
  // The reports in these tests contain no proof, which the server logs as a warning. It then fights the battle itself.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const ask = <N extends RequestName>(name: N, request?: Init<Request<N>>): Outcome<N> => {
    const context = newContext();
    try {
      const reply = replyTo(name, request, context) ?? ({} as Answer<N>);
      return { reply, pushed: context.pushes };
    } catch (error) {
      if (error instanceof Refusal) return { refused: true, reply: {} as Answer<N>, pushed: [] };
      throw error;
    }
  };
  /** Returns the stars of the battle, or 'closed' if the server refuses the player. */
  const fight = (type: BattleType, instId: number, params = ''): number | 'closed' => {
    if (ask('ProtoCampaign_CampaignBatValidReq', { type, instId, params }).refused) return 'closed';
    return ask('ProtoCampaign_CampaignBattleCallBackReq', { type, instId, star: 3, validStr: 'x' }).reply.star;
  };
  return { player, server, ask, fight };
}

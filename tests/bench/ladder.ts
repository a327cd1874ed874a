import { BattleType } from '../../src/core/BattleType';
import { climberOf } from '../../server/contests/climber';
import { laddersOf, leaveLadder, takePlace } from '../../server/contests/ladder';
import { purchasesOf } from '../../server/modes/attempts';
import { attributesOf, LEVEL } from '../../server/player/attributes';
import { Context } from '../../server/core/Context';
import { heroesOf } from '../../server/heroes/heroes';
import { runHabits } from '../../server/lords/lords';
import { startServer } from '../../server/main';
import { answerOf } from '../../server/testing/answerOf';
import { measure } from './measure';

const { COMBAT_TYPE_JJC: ATTACK } = BattleType;
const FEW = 100;
const MANY = 20_000;
/** So many hold places; all others wait for their first. */
const PLACED = 1250;
/** Players, beyond those whom the test makes. */
const FIRST_WAITING = 600_000;

/** Milliseconds until a player has the list, has fought a challenge, and a changed place is kept. */
async function times(lords: number): Promise<number[]> {
  const server = await startServer({ lords: Math.min(lords, PLACED) });
  try {
    runHabits(server);
    const player = server.login({ address: '' } as never, { passport: 'livia', password: 'x' } as never)!;
    attributesOf(player)[LEVEL] = 20;
    for (const hero of Object.values(heroesOf(player))) Object.assign(hero, { level: 60, star: 8 });
    for (let i = PLACED; i < lords; i++) climberOf(server.addComputerPlayer(FIRST_WAITING + i)).stage = 2;
    server.save();
    const context = () => new Context(server, player);
    const list = () =>
      answerOf('ProtoCampaign_CampaignArenaInfoReq', {}, context()) as { refreshUserList: { playerUid: number }[] };
    const challenge = () => {
      purchasesOf(context()).used = {};
      // He begins anew each time: at the top nobody would be left to fight.
      leaveLadder(server, 1, player.uid);
      const rival = list().refreshUserList[0].playerUid;
      const answer = answerOf('ProtoCampaign_CampaignBatValidReq', { type: ATTACK, params: String(rival) }, context());
      if (typeof answer === 'number') throw new Error(`a challenge was refused: ${answer}`);
      server.save();
    };
    const change = () => {
      const { places: all } = laddersOf(server)[0];
      takePlace(server, 1, all[all.length - 1], all[0]);
      server.save();
    };
    return [measure(() => void (list(), server.save())), measure(challenge), measure(change)];
  } finally {
    await server.close();
  }
}

export async function* run(): AsyncGenerator<string> {
  const few = await times(FEW);
  const many = await times(MANY);
  for (const [i, what] of ['the list', 'a challenge', 'a change of places'].entries())
    yield `${what} takes ${(many[i] / few[i]).toFixed(2)} times as long among ${MANY} lords as among ${FEW} (${many[i].toFixed(2)} ms, ${few[i].toFixed(2)} ms)`;
}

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
import { logInAs } from '../../server/testing/logInAs';

const { COMBAT_TYPE_JJC: ATTACK } = BattleType;
const FEW = 100;
const MANY = 20_000;
/** Number of players who have a rank in the arena. All others are still waiting for one. */
const PLAYERS_WITH_PLACE = 1250;
/** Higher than the ids of all other players. */
const FIRST_UID_WITHOUT_PLACE = 600_000;

/** Measures the milliseconds for the list of arena opponents, for a challenge, and for saving a changed arena rank. */
async function measureLadder(players: number): Promise<number[]> {
  const server = await startServer({ lords: Math.min(players, PLAYERS_WITH_PLACE) });
  try {
    runHabits(server);
    const player = logInAs(server, 'livia');
    attributesOf(player)[LEVEL] = 20;
    for (const hero of Object.values(heroesOf(player))) Object.assign(hero, { level: 60, star: 8 });
    for (let i = PLAYERS_WITH_PLACE; i < players; i++)
      climberOf(server.addComputerPlayer(FIRST_UID_WITHOUT_PLACE + i)).stage = 2;
    server.save();
    const context = () => new Context(server, player);
    const list = () => answerOf('ProtoCampaign_CampaignArenaInfoReq', {}, context());
    const challenge = () => {
      purchasesOf(context()).used = {};
      // Remove the player from the arena ranking before each round: at its top he would have no opponents.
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
  const few = await measureLadder(FEW);
  const many = await measureLadder(MANY);
  for (const [i, what] of ['the list', 'a challenge', 'a change of places'].entries())
    yield `${what} takes ${(many[i] / few[i]).toFixed(2)} times as long among ${MANY} players as among ${FEW} (${many[i].toFixed(2)} ms, ${few[i].toFixed(2)} ms)`;
}

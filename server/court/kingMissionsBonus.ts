/*
 * Stores one `buff` number per player, which the `heroes` bonus looks up in `HBUFF`. The check
 * after each reply sets it, so a player's bonus starts or ends with his first reply after the
 * season does.
 */
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { onBonus } from '../player/bonuses';
import { isOpen } from '../player/functions';
import { afterEachReply } from '../core/handlers';
import { heroesOf } from '../heroes/heroes';
import { row } from '../core/tables';
import { sendHeroProps } from '../heroes/heroUpdates';
import { seasonOf, isRunning } from './missionSeasons';

// While a plan of the king's missions is running, all heroes of the players who take part are stronger.

const BONUS = 'kingMissionBonus';
const noBonus = () => ({ buff: 0 });

onBonus('heroes', (player) => row('HBUFF', player.look(BONUS, noBonus).buff)?.prop ?? '');

afterEachReply((context) => {
  const { server, player, now } = context;
  const season = seasonOf(server);
  const buff = isRunning(season, now) && isOpen(player, FunctionManageIdx.KING_MISSION) ? season.plan.buff : 0;
  // Hero properties are sent only when the buff changes, not after every reply.
  if (player.look(BONUS, noBonus).buff === buff) return;
  player.slice(BONUS, noBonus).buff = buff;
  sendHeroProps(context, Object.values(heroesOf(player)));
});

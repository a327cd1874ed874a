import { withHoliday } from '../activities/holiday';
import { type City, cityById, cityRow, everyCity, isNormal } from '../cities/cities';
import { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { on } from '../core/handlers';
import { legionByUid, legionOf } from './legions';
import { owedToLeavers, playersOf, sendShare, UNCLAIMED_MAIL } from './legionShares';
import { stillPlays } from '../player/visits';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { translate } from '../core/translation';
import { crusadeList, firstsOf } from './crusadeMessages';

// The reward for a freed city. The members of the legion that has freed it can claim it once.

const titleOfReward = ({ id }: City) => translate('The freeing of {s1}', cityRow(id).name);

/**
 * Returns the player's reward for a freed city and notes that he has it; '' if he gets none. All members of the legion
 * that has freed the city get one. For normal cities the player who has freed it gets one even after he has left the
 * legion.
 */
function takeReward(context: Context, { id, freed }: City): string {
  const { player } = context;
  if (!freed || freed.rewarded.includes(player.uid)) return '';
  const isOfLegion = freed.legion === legionOf(context)?.uid;
  const isLiberator = isNormal(id) && freed.player === player.uid;
  if (!isOfLegion && !isLiberator) return '';
  freed.rewarded.push(player.uid);

  const { award: usualReward, rewards_first: firstReward } = cityRow(id);
  // Normal cities have only one reward, which is in this column.
  if (isNormal(id)) return firstReward;
  // Larger cities give more when the player frees them for the first time.
  const conqueredBefore = firstsOf(player);
  const isFirst = !conqueredBefore.includes(id);
  if (isFirst) conqueredBefore.push(id);
  return withHoliday(context, [usualReward, isFirst ? firstReward : ''].filter(Boolean).join());
}

/** Claims the reward for a city that the player's legion has freed. */
on('ProtoFaction_FactionGetCityResetAwardReq', ({ cityId }, context) => {
  const city = cityById(context.server, cityId);
  const reward = city && takeReward(context, city);
  need(reward);
  give(context, reward);
  const legion = legionOf(context);
  if (legion && !isNormal(cityId))
    context.pushAfter('ProtoFactionCrusadeCity_CrusadeGetCityInfoReq', crusadeList(context, legion));
  return { cityId };
});

owedToLeavers((context, legion) =>
  Object.fromEntries(
    everyCity(context.server)
      .filter(({ freed }) => freed?.legion === legion.uid)
      .map((city) => [titleOfReward(city), [takeReward(context, city)].filter(Boolean)]),
  ),
);

/**
 * Forgets who has freed a city, so that it can be freed again. Players who have not claimed their reward for it receive
 * it by mail.
 */
export function endFreedom(server: GameServer, city: City): void {
  if (!city.freed) return;
  const { legion: legionUid, player: liberator } = city.freed;
  const members = playersOf(legionByUid(server, legionUid) ?? { members: {} });
  // The liberator may have left the legion.
  for (const uid of new Set([...members, liberator])) {
    // Players who have been away for a month get no mail.
    const player = stillPlays(server, uid) ? server.playerByUid(uid) : null;
    const reward = player && takeReward(new Context(server, player), city);
    if (reward) sendShare(server, uid, UNCLAIMED_MAIL, titleOfReward(city), reward);
  }
  city.freed = null;
}

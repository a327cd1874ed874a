import { citiesOf, isNormal } from '../cities/cities';
import { dailyCountsOf } from '../core/daily';
import { on } from '../core/handlers';
import { needLegion } from './legions';
import { onLegionInfo } from './legionMessages';
import { need } from '../core/Refusal';
import { give, mergeRewards } from '../player/rewards';
import { specialtyOf } from '../cities/specialties';

// Specialties: goods that each city of a legion gives once a day to every member

onLegionInfo(({ player, now }) => ({ specialtyBox: dailyCountsOf(player, now).specialties ?? 0 }));

/** Claims the specialties of all cities of the legion. */
on('ProtoFaction_FactionGetSpecialtyBoxReq', (_request, context) => {
  const { server, player, now } = context;
  const cities = citiesOf(server, needLegion(context).uid).filter(({ id }) => isNormal(id));
  const today = dailyCountsOf(player, now);
  need(cities.length && !today.specialties);
  today.specialties = 1;
  const goods = cities.map(({ id }) => specialtyOf(id, now));
  const rewardStr = mergeRewards(goods.map(({ itemId, itemNum }) => `3:${itemId}:${itemNum}`));
  give(context, rewardStr);
  return { rewardStr };
});

import { on } from '../core/handlers';
import { row } from '../core/tables';

/** Ranking of players by the number of campaign cities in which they have won all stages. */
const CLEARED_CITIES_RANKING = 401;

/** Number of players who have won all stages of each of these cities. */
on('ProtoInstance_InstanceGetCrossNumReq', ({ cityIds }, { server }) => {
  const cities = [...new Set(cityIds)].filter((id) => row('CITY', id));
  return { nums: Object.fromEntries(cities.map((id) => [id, server.standings.count(CLEARED_CITIES_RANKING, id)])) };
});

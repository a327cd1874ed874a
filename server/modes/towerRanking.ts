import { RESERVE } from '../../src/pve/tower/towerRules';
import { on } from '../core/handlers';
import { rankBy } from '../core/Standings';
import { translate } from '../core/translation';
import { attributesOf, POWER } from '../player/attributes';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { teamRecord } from './towerRecords';
import { eternalTowerOf, type Team, type TowerState } from './towerTeams';

// The ranking of the eternal tower: players by the layer of their best team, and by their power if it is the same. At
// the end of each week the best ones get prizes.

const RANKING = 512;
const PRIZES = 39;
const MOST_RANKED = 20;
/** Layer 1 is the highest, but rankings begin with the largest score. So the score is `BOTTOM` minus the layer. */
const BOTTOM = 1000;

/** The player's team in the highest layer, with its number. */
const bestTeam = ({ teams }: TowerState): [index: string, team: Team] | undefined =>
  Object.entries(teams)
    .filter(([, { layer }]) => layer !== RESERVE)
    .sort(([, a], [, b]) => a.layer - b.layer)[0];

rankBy(RANKING, (player) => {
  const best = bestTeam(eternalTowerOf(player));
  if (!best) return null;
  const [index, { layer }] = best;
  return { score: [BOTTOM - layer, attributesOf(player)[POWER]], shown: Number(index), name: profileOf(player).name };
});

prizeFor({ ranking: RANKING, awards: PRIZES, name: translate('Eternal Tower'), days: 7 });

on('ProtoCampaign_CampaignTowerForeverRankReq', (_request, { server, player }) => {
  const places = server.standings.top(RANKING, MOST_RANKED).map((place, i) => ({ ...place, rank: i + 1 }));
  const ownPlace = server.standings.of(RANKING, player.uid);
  if (ownPlace && ownPlace.rank > MOST_RANKED) places.push(ownPlace);
  return {
    towerForeverObj: places.map(({ uid, shown: index, rank }) => ({
      ...teamRecord(server, { uid, index: Number(index) }),
      ranking: rank,
    })),
  };
});

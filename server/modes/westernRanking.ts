import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { DAY } from '../../src/core/day';
import { seeded } from '../../src/core/seeded';
import { splitList } from '../../src/core/splitList';
import { chapterOf } from '../../src/pve/trials/trialRules';
import { nameRow } from '../battle/contestants';
import type { Player } from '../core/Player';
import { rankBy } from '../core/Standings';
import { on } from '../core/handlers';
import { existingRow, row, table } from '../core/tables';
import { translate } from '../core/translation';
import { addHabit } from '../lords/lords';
import { LEVEL, POWER, attributesOf } from '../player/attributes';
import { isOpen } from '../player/functions';
import { profileOf } from '../player/profile';
import { prizeFor } from '../social/rankPrizes';
import { lastStage, stageAfter, sumOfStars, westernCampaignOf } from './westernRun';

// The ranking of the western campaign, by the best stars that players have ever won. Computer players are ranked too, so
// they win some stages each day.

const RANKING = 511;

rankBy(RANKING, (player) => {
  const { best } = westernCampaignOf(player);
  return lastStage(best) ? { score: [sumOfStars(best)], shown: null, name: profileOf(player).name } : null;
});

const PRIZES = 40;

prizeFor({ ranking: RANKING, awards: PRIZES, name: translate('Western Campaign'), days: 1 });

const MOST_RANKED = 100;

on('ProtoCampaign_CampaignGetFbWestRankReq', ({ count }, { server, player }) => {
  const rankRecord = (uid: number, [stars]: number[], ranking: number) => ({
    ranking,
    hstar: stars,
    ...nameRow(server, uid),
  });
  const allRank = server.standings
    .top(RANKING, Math.min(count, MOST_RANKED))
    .map(({ uid, score }, i) => rankRecord(uid, score, i + 1));
  const ownPlace = server.standings.of(RANKING, player.uid);
  return {
    allRank,
    ownRank: ownPlace?.rank ?? 0,
    ownRankInfo: ownPlace && rankRecord(player.uid, ownPlace.score, ownPlace.rank),
  };
});

// Computer players

const MOST_STAGES_A_DAY = 3;

/** A computer player wins up to three stages a day, as long as he is strong enough. */
addHabit(DAY, (computerPlayer, { random }) => {
  if (!isOpen(computerPlayer, FunctionManageIdx.INSTANCE_ZSXY)) return;
  const { best } = westernCampaignOf(computerPlayer);
  const mostStages = mostStagesOf(computerPlayer);
  // In worlds of older versions, hundreds of computer players have won all stages.
  for (const surplus of Object.keys(best).slice(mostStages)) delete best[surplus];
  for (let i = 0; i < MOST_STAGES_A_DAY && Object.keys(best).length < mostStages; i++) {
    const stageId = stageAfter(best);
    const stage = row('FB_WEST', stageId);
    if (!stage || attributesOf(computerPlayer)[LEVEL] < existingRow('FB_WEST_LIST', chapterOf(stageId)).fblv) return;
    const powerWithLuck = attributesOf(computerPlayer)[POWER] * (0.8 + 0.4 * random());
    const beatenBosses = splitList(stage.power_show).filter((bossPower) => Number(bossPower) <= powerWithLuck).length;
    if (!beatenBosses) return;
    best[stageId] = beatenBosses;
  }
});

/**
 * Number of stages that a computer player will ever win, always the same for his uid. Most win few (the cube root of a
 * random number is mostly near 1), which leaves the higher ranks to players.
 */
const mostStagesOf = ({ uid }: Player): number => Math.floor(table('FB_WEST').size * (1 - Math.cbrt(seeded(uid)())));

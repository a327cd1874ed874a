import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { weekdayAt } from '../../src/pve/provingGround/classicRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { attemptsLeft, takeAttempts, useAttempts } from './attempts';
import { attributesOf, LEVEL } from '../player/attributes';
import { needTeam } from '../battle/bans';
import { onBattle } from '../battle/battles';
import { onWithoutBattle } from '../battle/leftBattles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { existingRow, row, type Row, table } from '../core/tables';
import { enemiesOf, openStage } from '../battle/battleSetup';

// The proving ground: chapters of sections, of which one is open on each weekday.

const PROVING_GROUND = BattleType.COMBAT_TYPE_FB_JDZY;

/** Stars won, by section id. */
export const provingGroundStarsOf = (player: Player) =>
  player.slice('provingGround', () => ({ stars: {} as Record<string, number> })).stars;

const enemyOf = ({ id, userlv: level, power_show: power }: Row<'FB_CLASSIC_SECTION'>) => ({
  stage: `proof${id}`,
  level,
  power,
});

/** Id of the last section that the player has won in a chapter, or `chapter * 100` before the first victory. */
const lastSectionWon = (player: Player, chapter: number) =>
  Math.max(
    chapter * 100,
    ...Object.keys(provingGroundStarsOf(player))
      .map(Number)
      .filter((id) => Math.floor(id / 100) === chapter),
  );

/** Ids of the enemy heroes in each section of a chapter, as text. */
const enemiesBySection = (chapter: number): Record<string, string> =>
  Object.fromEntries(
    [...table('FB_CLASSIC_SECTION').values()]
      .filter(({ cid }) => cid === chapter)
      .map((section) => [section.id, enemiesOf(enemyOf(section)).join(',')]),
  );

/** The chapters and the player's progress in them, for the client. Each chapter is open on one weekday. */
const groundInfo = ({ player, now }: Context) => ({
  chaptersInfo: [...table('FB_CLASSIC_CHAPTER').values()].map(({ id, opentime: weekday }) => ({
    id,
    open: Number(weekday === weekdayAt(now)),
    pass: lastSectionWon(player, id),
    heros: enemiesBySection(id),
  })),
  stars: provingGroundStarsOf(player),
});

/**
 * Returns a section that the player may fight now: its chapter is open today, the section before it is won and an
 * attempt is left.
 */
function needSection(context: Context, id: number): Row<'FB_CLASSIC_SECTION'> {
  const { player } = context;
  const section = row('FB_CLASSIC_SECTION', id);
  need(section && isOpen(player, FunctionManageIdx.INSTANCE_CLASSIC));
  const chapter = existingRow('FB_CLASSIC_CHAPTER', section.cid);
  const isOpenToday = chapter.opentime === weekdayAt(context.now);
  need(isOpenToday, Text.NOT_OPEN);
  const isReached = id <= lastSectionWon(player, chapter.id) + 1;
  need(isReached && attributesOf(player)[LEVEL] >= section.userlv, Text.STAGES_BEFORE_FIRST);
  need(attemptsLeft(context, PROVING_GROUND) > 0, Text.NO_ATTEMPT_LEFT);
  return section;
}

on('ProtoCampaign_CampaignClassicInstanceInfoReq', (_request, context) => groundInfo(context));

onBattle(PROVING_GROUND, {
  open(context, id) {
    const section = needSection(context, id);
    needTeam(context.player, PROVING_GROUND, section.ban);
    return openStage(context.player, PROVING_GROUND, id, enemyOf(section));
  },
  useAttempt: (context) => takeAttempts(context, PROVING_GROUND),
  /** Records the stars of a victory and gives the reward of the section. The first victory there brings more. */
  end(context, { instId: sectionId, stars: starsWon }) {
    if (!starsWon) return;
    const { firstRewards, rewards: usualRewards } = existingRow('FB_CLASSIC_SECTION', sectionId);
    const stars = provingGroundStarsOf(context.player);
    const dropStr = stars[sectionId] ? usualRewards : firstRewards;
    stars[sectionId] = Math.max(stars[sectionId] ?? 0, starsWon);
    give(context, dropStr);
    context.push('ProtoCampaign_CampaignClassicInstanceInfoReq', groundInfo(context));
    return { dropStr };
  },
});

/** Wins a section again without a battle. */
function sweepSection(context: Context, id: number): string {
  const { rewards: dropStr } = needSection(context, id);
  need(provingGroundStarsOf(context.player)[id], Text.STAGES_BEFORE_FIRST);
  useAttempts(context, PROVING_GROUND);
  give(context, dropStr);
  return dropStr;
}

/** Sweeps a section. In this message, `chapterId` holds the id of the section. */
onWithoutBattle('ProtoCampaign_CampaignClassicSweepAwayReq', ({ chapterId }, context) => ({
  dropStr: sweepSection(context, chapterId),
}));

councilSweeps.set(FBInteriorID.JDZY, {
  purchase: PROVING_GROUND,
  sweep: (context, [section]) => sweepSection(context, Number(section)),
});

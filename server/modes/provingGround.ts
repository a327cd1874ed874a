import { BattleType } from '../../src/core/BattleType';
import { FunctionManageIdx } from '../../src/core/FunctionManageIdx';
import { Text } from '../../src/core/texts';
import { weekdayAt } from '../../src/pve/provingGround/classicRules';
import { FBInteriorID } from '../../src/pve/council/interiorRules';
import { attemptsLeft, takeAttempts, useAttempts } from './attempts';
import { attributesOf, LEVEL } from '../player/attributes';
import { needTeam } from '../battle/bans';
import { enemiesOf, onBattle, onWithoutBattle, openStage } from '../battle/battles';
import type { Context } from '../core/Context';
import { councilSweeps } from './council';
import { isOpen } from '../player/functions';
import { on } from '../core/handlers';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { give } from '../player/rewards';
import { row, type Row, table } from '../core/tables';

const TYPE = BattleType.COMBAT_TYPE_FB_JDZY;

/** Stars won, by section id. */
export const provingGroundStarsOf = (player: Player) =>
  player.slice('provingGround', () => ({ stars: {} as Record<string, number> })).stars;

const enemyOf = ({ id, userlv, power_show: power }: Row<'FB_CLASSIC_SECTION'>) => ({
  stage: `proof${id}`,
  level: userlv,
  power,
});

const passOf = (player: Player, chapter: number) =>
  Math.max(
    chapter * 100,
    ...Object.keys(provingGroundStarsOf(player))
      .map(Number)
      .filter((id) => Math.floor(id / 100) === chapter),
  );

const info = ({ player, now }: Context) => ({
  chaptersInfo: [...table('FB_CLASSIC_CHAPTER').values()].map(({ id, opentime }) => ({
    id,
    open: Number(opentime === weekdayAt(now)),
    pass: passOf(player, id),
    heros: Object.fromEntries(
      [...table('FB_CLASSIC_SECTION').values()]
        .filter(({ cid }) => cid === id)
        .map((section) => [section.id, enemiesOf(enemyOf(section)).join(',')]),
    ),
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
  const chapter = section.cid;
  need(row('FB_CLASSIC_CHAPTER', chapter)!.opentime === weekdayAt(context.now), Text.NOT_OPEN);
  need(id <= passOf(player, chapter) + 1 && attributesOf(player)[LEVEL] >= section.userlv, Text.STAGES_BEFORE_FIRST);
  need(attemptsLeft(context, TYPE) > 0, Text.NO_ATTEMPT_LEFT);
  return section;
}

on('ProtoCampaign_CampaignClassicInstanceInfoReq', (_request, context) => info(context));

onBattle(TYPE, {
  open(context, id) {
    const section = needSection(context, id);
    needTeam(context.player, TYPE, section.ban);
    return openStage(context.player, TYPE, id, enemyOf(section));
  },
  useAttempt: (context) => takeAttempts(context, TYPE),
  end(context, { instId: id, stars }) {
    if (!stars) return;
    const { player } = context;
    const section = row('FB_CLASSIC_SECTION', id)!;
    const dropStr = provingGroundStarsOf(player)[id] ? section.rewards : section.firstRewards;
    provingGroundStarsOf(player)[id] = Math.max(provingGroundStarsOf(player)[id] ?? 0, stars);
    give(context, dropStr);
    context.push('ProtoCampaign_CampaignClassicInstanceInfoReq', info(context));
    return { dropStr };
  },
});

function sweep(context: Context, id: number): string {
  const { rewards: dropStr } = needSection(context, id);
  need(provingGroundStarsOf(context.player)[id], Text.STAGES_BEFORE_FIRST);
  useAttempts(context, TYPE);
  give(context, dropStr);
  return dropStr;
}

/** Here `chapterId` holds the id of a section. */
onWithoutBattle('ProtoCampaign_CampaignClassicSweepAwayReq', ({ chapterId }, context) => ({
  dropStr: sweep(context, chapterId),
}));

councilSweeps.set(FBInteriorID.JDZY, {
  purchase: TYPE,
  sweep: (context, [section]) => sweep(context, Number(section)),
});

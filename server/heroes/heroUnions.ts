import { Setting } from '../../src/core/settings';
import { Text } from '../../src/core/texts';
import { UNION_STAR } from '../../src/hero/heroes/rules';
import { on } from '../core/handlers';
import { type Hero, type UnionProgress, unionRow } from './heroes';
import { need } from '../core/Refusal';
import { give, ITEM, pay } from '../player/rewards';
import { existingRow, setting } from '../core/tables';
import { byQuality, soulCost } from './heroCosts';
import { heroOf, sendHeroProps } from './heroUpdates';
import { LAST_UNION_STEP } from './heroPaths';

// Union lines: four series of attribute bonuses for each hero, which are raised with souls. A line has levels with ten
// steps each: [2, 5] is the fifth step of level 2. A line that was never raised has [0, 1].

const UNION_LINES = [1, 2, 3, 4];

const nextUnionStep = ([level, step]: UnionProgress): UnionProgress =>
  step < LAST_UNION_STEP ? [level, step + 1] : [level + 1, 1];
const unionsOf = (hero: Hero): UnionProgress[] => (hero.unions ??= UNION_LINES.map((): UnionProgress => [0, 1]));

/** Raises a union line by one step. */
on('ProtoHero_UpgradeHeroAttackReq', ({ heroUid, type: line }, context) => {
  const hero = heroOf(context.player, heroUid);
  const unions = unionsOf(hero);
  need(hero.star >= UNION_STAR && unions[line - 1], Text.CONDITIONS_NOT_MET);
  const next = nextUnionStep(unions[line - 1]);
  const nextRow = unionRow(line, next);
  need(nextRow, Text.HIGHEST_LEVEL);
  pay(context, soulCost(context.player, hero.id, byQuality(nextRow.count, hero.id)));
  unions[line - 1] = next;
  sendHeroProps(context, [hero]);
  return { lv: next[0], num: next[1] };
});

/** Souls that the player has spent to raise a union line to this step. */
function soulsSpent(hero: Hero, line: number, [level, step]: UnionProgress): number {
  let souls = 0;
  for (let reached: UnionProgress = [0, 1]; reached[0] !== level || reached[1] !== step;) {
    reached = nextUnionStep(reached);
    souls += byQuality(unionRow(line, reached)?.count, hero.id);
  }
  return souls;
}

/** Resets the union line `type`, or all four lines if `type` is 0, and returns the souls. */
on('ProtoHero_HeroAttackResetReq', ({ heroUid, type }, context) => {
  const hero = heroOf(context.player, heroUid);
  const unions = unionsOf(hero);
  const lines = type ? [type] : UNION_LINES;
  need(lines.every((line) => unions[line - 1]));
  const souls = lines.reduce((sum, line) => sum + soulsSpent(hero, line, unions[line - 1]), 0);
  need(souls);
  pay(context, setting(Setting.UNION_RESET_PRICE));
  for (const line of lines) unions[line - 1] = [0, 1];
  const item = `${ITEM}:${existingRow('HERO', hero.id).needSoul}:${souls}`;
  give(context, item);
  sendHeroProps(context, [hero]);
  return { lv: 0, num: 1, item };
});

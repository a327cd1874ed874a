/*
 * Builds the floating texts that tell a player what a donation has brought. The reward list of the
 * chosen tier is parsed once into number triples; merit and legion experience are summed from it
 * by item id, while skill experience has its own column in the level. The lines are only returned,
 * in a fixed order, with other items last.
 */
import { GameDataConfig as D } from '../core/GameDataConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { FloatLine } from '../ui/widgets/CommonLabelControllerParam';
import type { Level, Tier } from './LegionSkillLevelup';

const SKILL_GAIN_TEXT = 601304;
const LEGION_GAIN_TEXT = 601305;
const MERIT_GAIN_TEXT = 601306;
const ITEM_GAIN_TEXT = 601894;
/** Values of `moveType`: the look of a floating text. */
const GAIN = 0;
const SPECIAL = 3;

/**
 * Texts for the gains of a donation: experience of the skill and the legion, merit, and items. A legion can gain only a
 * limited experience in a day.
 */
export function gainLines(level: Level, tier: Tier, legionExperienceLeft: number): FloatLine[] {
  // "type:item:count,…"
  const rewards = splitList(level[`FactionExp${tier}`]).map((entry) => entry.split(':').map(Number));
  // Adds up repeated entries: "1:5:10,1:5:20" gives 30 for item 5. An item that is not in the list
  // gives 0, and its line is then left out.
  const countOf = (item: number) => rewards.reduce((sum, [, id, count]) => sum + (id === item ? count : 0), 0);
  const skillExperience = level[`exp${tier}`];
  const merit = countOf(D.RESOURCE_ID_JUN_GONG);
  const legionExperience = countOf(D.RESOURCE_ID_LEGION_EXP);
  // Equality counts as reaching the limit: with 50 left, a gain of 50 shows the notice instead of
  // the amount, a gain of 49 shows the amount.
  const reachesDailyLimit = legionExperienceLeft <= legionExperience;

  const lines: FloatLine[] = [];
  if (skillExperience) lines.push(gainLine(SKILL_GAIN_TEXT, skillExperience));
  if (merit) lines.push(gainLine(MERIT_GAIN_TEXT, merit));
  if (legionExperience && !reachesDailyLimit) lines.push(gainLine(LEGION_GAIN_TEXT, legionExperience));
  if (legionExperience && reachesDailyLimit) lines.push(specialLine(Text.LEGION_EXPERIENCE_IS_FULL));
  for (const [, id, count] of rewards) {
    const item = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
    // Without this check, merit and legion experience could appear a second time as items.
    const hasLineAlready = id === D.RESOURCE_ID_JUN_GONG || id === D.RESOURCE_ID_LEGION_EXP;
    if (item && !hasLineAlready) lines.push(specialLine(ITEM_GAIN_TEXT, item.name, count));
  }
  return lines;
}

function gainLine(text: TextId, amount: number): FloatLine {
  return { des: TemplateReader.getLanguageById2(text, amount), moveType: GAIN };
}

function specialLine(text: TextId, ...values: unknown[]): FloatLine {
  return { des: TemplateReader.getLanguageById2(text, ...values), moveType: SPECIAL };
}

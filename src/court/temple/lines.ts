import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { addProp, type Sums } from '../artifactRules';
import { scoreRowId, STEPS_PER_STAR } from '../scoreRules';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { StarBurst } from '../../ui/widgets/StarBurst';

interface Sum {
  per: number;
  base: number;
}

/** Name of an attribute with the troops that it applies to. `attribute` is a key such as "atk:11". */
export function sumName(attribute: string): string {
  const [key, kind] = attribute.split(':');
  return TemplateReader.getPropNameByType(kind) + (HeroData.newPropByName[key] ?? HeroData.getLgIDbyNameText(key));
}

/** Draws a row of a list of totals, such as "12.5%+30" or "30". */
export function drawSum(row: UiOf<'Temple/value_narrow'>, { per, base }: Sum, attribute: string): void {
  row.getChild('text_prop').text = sumName(attribute);
  row.getChild('text_value').text = per ? `${per / 100}%+${base}` : String(base);
}

/** Draws a row for a gain, such as "+12.5% +30" or "+30". */
export function drawGain(
  row: UiOf<'Temple/value_line' | 'Temple/story_line'>,
  { per, base }: Sum,
  attribute: string,
): void {
  row.getChild('text_prop').text = sumName(attribute);
  row.getChild('text_value').text = per ? `+${per / 100}% +${base}` : `+${base}`;
}

/** Reads an attribute text of the tables, such as "atk_100_20_11". */
export function readSum(text: string): [Sum, string] {
  const [key, per, base, kind = ''] = text.split('_');
  return [{ per: Number(per), base: Number(base) }, `${key}:${kind}`];
}

/** Draws a skill. Its level is shown only if it is above 0. */
export function drawSkill(slot: UiComponent, skill: number | string, level = 0): ComSlot {
  return ComSlot.setComSlot(slot, `${ComSlot.SKILL}:${skill}:${level}`, level > 0).setOnClick(false);
}

const FIRST_SCORE_TEXT = 713001;

export const scoreName = (score: number): string => TemplateReader.getLanguageById(String(FIRST_SCORE_TEXT + score));
export const scoreIcon = (score: number): string => `res/Icon/MusicScore/${FIRST_SCORE_TEXT + score}.png`;

/**
 * Adds up attributes and returns a line for each total, such as "Attack +1%". The text "atk_100_20_11" means 1 % (100
 * ten-thousandths) and 20 points more attack for units of kind 11, which can be a job, a country or a sex.
 */
export function gainLines(texts: readonly string[]): string[] {
  const sums: Sums = new Map();
  for (const text of texts) addProp(sums, text);
  return [...sums]
    .sort(([a], [b]) => idOf(a) - idOf(b))
    .flatMap(([attribute, { per, base }]) => [
      ...(per ? [`${sumName(attribute)} +${per / 100}%`] : []),
      ...(base ? [`${sumName(attribute)} +${base}`] : []),
    ]);
}

const idOf = (name: string) => TemplateReader.getPropertyID(name.split(':')[0]);

/** Id of the skill that a musical score has at a star. Without a star, the skill of the first star is returned. */
export const scoreSkill = (score: number, star: number): number =>
  TemplateReader.getTemplateById(TemplateReader.MUSICSCORE, scoreRowId(score, STEPS_PER_STAR * Math.max(star, 1)))
    ?.skill ?? 0;

export const scoreSkillText = (score: number, star: number): string =>
  HeroData.getSkillCommonDesc(scoreSkill(score, star), star);

/** Pages of the controller `c_active`: the skill of a musical score. Only a skill that is not yet gained is darkened. */
enum ScoreSkill {
  GAINED,
  NOT_GAINED,
  SCORE_COMPLETE,
}

function skillPage(score: { isFull: boolean; star: number }, star: number): ScoreSkill {
  if (score.isFull) return ScoreSkill.SCORE_COMPLETE;
  const isGained = score.star > 0 && star > 0;
  return isGained ? ScoreSkill.GAINED : ScoreSkill.NOT_GAINED;
}

/**
 * Draws the skill that a musical score gives when it has `skillStar` stars. The stars of the score stand beside it,
 * unless the caller wants another number (`shownStars`).
 */
export function drawScoreSkill(
  widget: UiOf<'Temple/score_skill'>,
  score: { index: number; isFull: boolean; star: number },
  skillStar: number,
  shownStars = score.star,
): void {
  drawSkill(widget.getChild('comSlot'), scoreSkill(score.index, skillStar));
  widget.setPage('c_active', skillPage(score, skillStar));
  widget.getChild('star').setPage('c_star', shownStars);
}

/** Shows one more star and plays a flash on it. */
export function showNewStar(
  stars: UiOf<'Temple/beast_stars'> | UiOf<'Temple/score_stars'>,
  star: number,
  burst: StarBurst,
): void {
  stars.setPage('c_star', star);
  const newStar = stars.findChild(`lod_s${star}`);
  if (newStar) burst.play(stars, { x: newStar.x + newStar.width / 2, y: newStar.y + newStar.height / 2 });
}

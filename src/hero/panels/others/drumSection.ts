import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { addProp, propText, type Sums } from '../../../court/artifactRules';
import { scoreRowId, STEPS_PER_STAR } from '../../../court/scoreRules';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { Page } from '../../../ui/framework/Page';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { attributeLines, showAttributes } from '../shared/attributeLines';
import { stack } from './stack';

/** Where the lists of the section begin, below its title. */
const DRUM_TOP = 42;
/** Numbers of the voices of a musical score. Each step of the score activates one voice after the other. */
const VOICES = [1, 2, 3, 4, 5, 6] as const;

/** Pages of the controller `c_info`: what a section about a war drum contains. */
enum DrumContent {
  ALL,
  DRUM_ONLY = 2,
  NO_SKILLS,
}

/** What a player has reached in a musical score of his war drum. */
interface Score {
  completedSteps: number;
  /** Whether each voice is active in the step after the completed ones. */
  voices: boolean[];
}

/** The war drum of another player, with the attributes and skills of its musical scores. */
export class HeroDetailMusic extends Page<'Hero3/com_music'> {
  constructor() {
    super('Hero3/com_music');
  }

  /**
   * Shows the stars and attributes of the drum, then the attributes and skills of its musical scores. Returns false for
   * a player without a war drum. `text` is explained at `readDrum`.
   */
  show(text: string): boolean {
    const { star, scores } = readDrum(text);
    const hasDrum = star > 0;
    if (!hasDrum) return false;
    const { view } = this;
    view.getChild('com_drum_star').setPage('c_star', star);
    const drumList = view.getChild('list_text2');
    const scoreList = view.getChild('list_text');
    showAttributes(drumList, attributeLines([TemplateReader.getTemplateById(TemplateReader.ZHANGU, star)?.prop]));
    showAttributes(scoreList, attributeLines([propText(scoreAttributes(scores))]));
    const skillList = this.showSkills(scoreSkills(scores));
    view.setPage('c_info', drumContent(scoreList.numItems > 0, skillList.numItems > 0));
    // Places these lists one below the other and hides the empty ones.
    stack(this, DRUM_TOP, drumList, scoreList, skillList);
    return true;
  }

  /** Lists the skills that the musical scores give, each with its stars. Returns the list. */
  private showSkills(skills: ReturnType<typeof scoreSkills>): UiList {
    const list = this.view.getChild('list_music_info');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_music.list_music_info_item'>) => {
      const { skill, stars } = skills[index];
      ComSlot.setComSlot(item.getChild('com_skill'), `${ComSlot.SKILL}:${skill}:${stars}`, false);
      item.getChild('com_star').setPage('c_star', stars);
    };
    list.numItems = skills.length;
    return list;
  }
}

/** Reads a war drum, "stars_unused_scores" or "stars_scores". A player without one has 0 stars. */
function readDrum(text: string): { star: number; scores: Score[] } {
  const [star, middle, last] = text.split('_');
  return { star: Number(star), scores: readScores(last || middle) };
}

/** Reads musical scores, "steps:voices,…". `voices` has a digit for each voice, 1 if it is active. */
function readScores(text: string): Score[] {
  return splitList(text).map((entry) => {
    const [steps, voices = ''] = entry.split(':');
    return { completedSteps: Number(steps), voices: [...voices].map((digit) => Number(digit) > 0) };
  });
}

function drumContent(hasScoreAttributes: boolean, hasSkills: boolean): DrumContent {
  if (hasSkills) return DrumContent.ALL;
  return hasScoreAttributes ? DrumContent.NO_SKILLS : DrumContent.DRUM_ONLY;
}

/**
 * Sum of the attributes that musical scores give. At each step of a score, every voice gives an attribute as soon as it
 * is active. A completed step has all voices and gives a further attribute, `upprop`.
 */
function scoreAttributes(scores: readonly Score[]): Sums {
  const sums: Sums = new Map();
  const add = (attributes: unknown) => splitList(attributes).forEach((attribute) => addProp(sums, attribute));
  scores.forEach(({ completedSteps, voices }, score) => {
    for (let step = 1; step <= completedSteps; step++) {
      const row = scoreRow(score, step);
      for (const voice of VOICES) add(row?.[`prop${voice}`]);
      add(row?.upprop);
    }
    const currentRow = scoreRow(score, completedSteps + 1);
    const activeVoices = VOICES.filter((voice) => voices[voice - 1]);
    for (const voice of activeVoices) add(currentRow?.[`prop${voice}`]);
  });
  return sums;
}

/** The skills of musical scores. A score has a skill when it has reached its first star. */
function scoreSkills(scores: readonly Score[]): { skill: number | undefined; stars: number }[] {
  return scores
    .map(({ completedSteps }, score) => ({
      skill: scoreRow(score, Math.max(completedSteps, 1))?.skill,
      stars: Math.floor(completedSteps / STEPS_PER_STAR),
    }))
    .filter(({ skill, stars }) => stars && skill);
}

const scoreRow = (score: number, step: number) =>
  TemplateReader.getTemplateById(TemplateReader.MUSICSCORE, scoreRowId(score, step));

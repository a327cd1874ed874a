import { readProps } from '../../../core/readProps';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
import { HeroDataClass } from '../../heroes/HeroDataClass';
import { skillDesc } from '../shared/fates';
import { jobLevelName, secondJobName, skillSteps } from '../shared/jobs';
import { showSkill } from '../shared/skillCell';
import type { HeroJobDetailData } from './jobRecords';

const LEARNED_AS_TEXT = 212041;

/** Lists the skills and attributes of a hero's second job, including skills that he has not learned yet. */
export class HeroJobDetail extends QF_Window<'Hero3/win_skill_infor'> {
  constructor() {
    super('Hero3/win_skill_infor');
  }

  override onDisplay(record: HeroJobDetailData): boolean {
    const hero = record.heroData;
    if (!hero?.secondJob) return false;
    super.onDisplay(record);
    this.view.getChild('text_job').text = `${secondJobName(hero.secondJob)} ${record.LV}`;
    this.showSkills(hero);
    this.showAttributes(hero);
    return true;
  }

  /** Lists the skills of the job. Those that the hero has not learned name the job level that teaches them. */
  private showSkills({ secondJob, jobSite: lastLearnedStep }: HeroDataClass): void {
    const skills = skillSteps(secondJob);
    const list = this.view.getChild('lis_item');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/win_skill_infor.lis_item_item'>) => {
      const { site: step, level, skill } = skills[index];
      const isLearned = lastLearnedStep >= step;
      // Job skills have only one level: 0 hides the number.
      showSkill(row.getChild('com_skill'), skill, 0);
      row.getChild('text_desc').text = skillDesc(skill);
      row.getChild('text_claim').text = TemplateReader.getLanguageById(LEARNED_AS_TEXT, [
        secondJobName(secondJob),
        jobLevelName(level),
      ]);
      row.setPage('c_state', isLearned);
    };
    list.numItems = skills.length;
  }

  /** Lists what the learned steps of the job have added to the hero's attributes. */
  private showAttributes({ secondJob, jobSite }: HeroDataClass): void {
    const sums = Object.entries(jobSums(secondJob, jobSite));
    const list = this.view.getChild('lis_num');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/win_skill_infor.lis_num_item'>) => {
      const [key, value] = sums[index];
      row.getChild('title').text = `${HeroData.getLgIDbyNameText(key)} +${Math.floor(value)}`;
    };
    list.numItems = sums.length;
    const isEmpty = !sums.length;
    this.view.setPage('c_num', isEmpty);
  }
}

/** Sums of the attributes that the steps of a second job give up to the step `lastLearnedStep`. */
function jobSums(job: number, lastLearnedStep: number): Record<string, number> {
  const sums: Record<string, number> = {};
  for (const step of TemplateReader.getTemplateByTextField(TemplateReader.HERO_TRANSFER, 'job', job)) {
    if (step.id <= lastLearnedStep)
      for (const { key, flat } of readProps(step.prop)) sums[key] = (sums[key] ?? 0) + flat;
  }
  return sums;
}

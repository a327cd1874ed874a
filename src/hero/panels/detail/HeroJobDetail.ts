import { readProps } from '../../../core/readProps';
import { TemplateReader } from '../../../core/TemplateReader';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { HeroData } from '../../heroes/HeroData';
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
    const { view } = this;
    const name = secondJobName(hero.secondJob);
    view.getChild('text_job').text = `${name} ${record.LV}`;
    const skills = skillSteps(hero.secondJob);
    const list = view.getChild('lis_item');
    list.itemRenderer = (index: number, row: UiOf<'Hero3/win_skill_infor.lis_item_item'>) => {
      const { site, level, skill } = skills[index];
      showSkill(row.getChild('com_skill'), skill, 0);
      row.getChild('text_desc').text = skillDesc(skill);
      row.getChild('text_claim').text = TemplateReader.getLanguageById(LEARNED_AS_TEXT, [name, jobLevelName(level)]);
      row.setPage('c_state', hero.jobSite >= site);
    };
    list.numItems = skills.length;
    const sums = Object.entries(jobSums(hero.secondJob, hero.jobSite));
    const values = view.getChild('lis_num');
    values.itemRenderer = (index: number, row: UiOf<'Hero3/win_skill_infor.lis_num_item'>) => {
      const [key, value] = sums[index];
      row.getChild('title').text = `${HeroData.getLgIDbyNameText(key)} +${Math.floor(value)}`;
    };
    values.numItems = sums.length;
    view.setPage('c_num', sums.length ? 0 : 1);
    return true;
  }
}

function jobSums(job: number, site: number): Record<string, number> {
  const sums: Record<string, number> = {};
  for (const row of TemplateReader.getTemplateByTextField(TemplateReader.HERO_TRANSFER, 'job', job)) {
    if (row.id <= site) for (const { key, flat } of readProps(row.prop)) sums[key] = (sums[key] ?? 0) + flat;
  }
  return sums;
}

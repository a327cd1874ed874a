import { ComFunConfig } from '../../../core/ComFunConfig';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { nextPrice } from '../../../core/nextPrice';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { ResConfig } from '../../../core/ResConfig';
import { Setting } from '../../../core/settings';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { jobLevelName, jobRow, stepRow } from '../shared/jobs';
import { press } from '../shared/press';
import { explainSkill, Look, showSkill, type SkillSlot } from '../shared/skillCell';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

/** Texts of the two requirements for a second job: a star and a training rank. */
const txtCon = [Text.STAR, Text.TRAINING_RANK];
const ASK_FIRST_TEXT = 212054;
const ASK_FREE_TEXT = 212052;
const ASK_PRICED_TEXT = 212043;

/** What a job is for the hero; also the pages of "c_state" in the list of jobs. */
enum Job {
  FIRST_CHOICE,
  CURRENT,
  OTHER,
}

type JobItem = UiOf<'Hero3/com_transfer.lis_job_item'>;

/**
 * The tab with the two jobs that a hero can have as his second job, and what he needs for one. The player can change the
 * choice later.
 */
export class JobChoice {
  private readonly jobNum = 2;
  private hero!: HeroDataClass;

  constructor(private readonly view: UiOf<'Hero3/com_transfer'>) {
    view.getChild('lis_job').itemRenderer = (index: number, item: JobItem) => this.drawJob(index, item);
  }

  /** Shows which star and which training rank a hero needs for a second job. */
  setHero(hero: HeroDataClass): void {
    this.hero = hero;
    const { claimData: requirements } = this;
    const list = this.view.getChild('lis_claim');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_transfer.lis_claim_item'>) => {
      const needed = Number(requirements[index]);
      const isRank = index > 0;
      // Players see training ranks counted from 0, but `claimData` counts them from 1.
      item.getChild('title').text = TemplateReader.getLanguageById(txtCon[index], isRank ? needed - 1 : needed);
      item.setPage('c_state', (isRank ? hero.rank : hero.star) >= needed);
    };
    list.numItems = requirements.length;
  }

  /** Draws both jobs for the hero that `setHero` has set. */
  showJobs(): void {
    this.view.getChild('lis_job').numItems = this.jobNum;
  }

  /** Star and training rank that the hero needs for a second job. */
  private get claimData(): string[] {
    return splitList(jobRow(100 * this.hero.job + 1)?.claim);
  }

  private stateOf(job: number): Job {
    const { secondJob } = this.hero;
    if (!secondJob) return Job.FIRST_CHOICE;
    return secondJob === job ? Job.CURRENT : Job.OTHER;
  }

  /** Price of changing the job. Every further change on the same day costs more. */
  private get price(): number {
    const prices = splitList(TemplateReader.getGameConfig(Setting.JOB_CHANGE_PRICES));
    return Number(nextPrice(prices, HeroData.TransferTime));
  }

  /** Draws one of the two jobs with its skills, and the button that chooses it. */
  private drawJob(index: number, item: JobItem): void {
    const { hero, price } = this;
    // A hero with the job 3 can choose between the second jobs 301 and 302.
    const job = 100 * hero.job + index + 1;
    const row = jobRow(job);
    if (!row) return;

    const state = this.stateOf(job);
    const meetsRequirements = HeroData.getIssatisfied(hero, this.claimData);
    const isButtonDimmed = !meetsRequirements;
    item.setPage('c_state', state);
    item.setPage('c_claim', isButtonDimmed);
    item.getChild('text_title').text = row.name;
    item.getChild('text_desc').text = row.desc;

    // The price of a change is red if the player has too little gold.
    const cost = item.getChild('com_cost');
    const { RGB_C_JINGSHIHONGColor: red, RGB_C_ZiSeManZuLvColor: green } = GameDataConfig;
    const priceText = price ? String(price) : TemplateReader.getLanguageById(Text.FREE);
    cost.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    cost.title = ComFunConfig.frameColor(priceText, price > CharData.gold ? red : green);

    const button = item.getChild('btn_choose');
    button.showRedPoint(state === Job.FIRST_CHOICE && meetsRequirements);
    press(button, this, () => this.chooseJob(job));
    this.drawJobSkills(job, row.skill, item);
  }

  /** Lists the skills of a job, "step:skill,…". A skill that the hero has not learned shows the job level it needs. */
  private drawJobSkills(job: number, skillsOfSteps: string, item: JobItem): void {
    const { hero } = this;
    const skills = splitList(skillsOfSteps).map((entry) => entry.split(':').map(Number));
    const list = item.getChild('lst_item');
    list.itemRenderer = (place: number, slot: SkillSlot) => {
      const [step, skill] = skills[place];
      const isLearned = job === hero.secondJob && hero.jobSite >= step;
      const neededLevel = Number(stepRow(step)?.lv);
      showSkill(slot, skill, 0, isLearned ? Look.learned : Look.ofJob);
      explainSkill(slot, skill);
      slot.getChild('txt_job').text = TemplateReader.getLanguageById(Text.JOB_LEVEL, jobLevelName(neededLevel));
    };
    list.numItems = skills.length;
  }

  /** Asks whether the hero shall take a job. Only a change of the job costs gold. */
  private chooseJob(job: number): void {
    const { hero, price } = this;
    const state = this.stateOf(job);
    if (state === Job.CURRENT) return;
    if (!HeroData.getIssatisfied(hero, this.claimData)) {
      prompt(Text.CONDITIONS_NOT_MET);
      return;
    }
    if (state === Job.OTHER && CharData.isShortOfGold(price)) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      // The question closes when one of these values changes.
      about: () => [this.price, this.stateOf(job)].join(),
      content: this.questionFor(job),
      okHandler: Callback.of(null, () => HeroLogic.sendHeroSelectJob(hero.uid, job)),
    });
  }

  private questionFor(job: number): string {
    const { price } = this;
    const jobName = jobRow(job)?.name;
    if (this.stateOf(job) === Job.FIRST_CHOICE) return TemplateReader.getLanguageById(ASK_FIRST_TEXT, jobName);
    if (!price) return TemplateReader.getLanguageById(ASK_FREE_TEXT, jobName);
    const currency = HeroData.getNameByID(GameDataConfig.RESOURCE_ID_GOLD);
    return TemplateReader.getLanguageById(ASK_PRICED_TEXT, [price, currency, jobName]);
  }
}

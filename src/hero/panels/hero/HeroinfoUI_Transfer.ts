import { ComFunConfig } from '../../../core/ComFunConfig';
import { canPay, costCount, affordableSteps } from '../../../core/costs';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { nextPrice } from '../../../core/nextPrice';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { readProps } from '../../../core/readProps';
import { Requests } from '../../../core/Requests';
import { ResConfig } from '../../../core/ResConfig';
import { Setting } from '../../../core/settings';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import { timer } from '../../../engine/Timers';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showPrices } from '../../../ui/widgets/costLine';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { flash } from '../shared/flash';
import {
  jobLevel,
  jobLevelName,
  jobRow,
  jobSteps,
  LAST_STEP_DIGIT,
  nextJobCost,
  secondJobName,
  stepRow,
} from '../shared/jobs';
import { press } from '../shared/press';
import { explainSkill, Look, showSkill, type SkillSlot } from '../shared/skillCell';
import { skillRow } from '../shared/talents';
import { Page } from '../../../ui/framework/Page';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

/** Milliseconds between two steps of the second job while the hero learns them automatically. */
const MS_PER_STEP = 600;
/** Texts of the two requirements for a second job. */
const txtCon = [Text.STAR, Text.TRAINING_RANK];
const LEARN_TIMES_TEXT = 212148;
const ASK_FIRST_TEXT = 212054;
const ASK_FREE_TEXT = 212052;
const ASK_PRICED_TEXT = 212043;

/** Pages of "c_choose": the steps of the current job, or the list of jobs. */
enum View {
  STEPS,
  JOBS,
}
/** What a job is for the hero; also the pages of "c_state" in the list of jobs. */
enum Job {
  FIRST_CHOICE,
  CURRENT,
  OTHER,
}
/** What has changed since the page was drawn last. */
enum Change {
  /** The player has opened the page, or the hero or his second job is another one. */
  OTHER_JOB,
  /** Only other values have changed, such as the player's silver. The open tab stays. */
  SAME_JOB,
  /** The hero has learned a step. Its tab is open already. */
  STEP_LEARNED,
}
/** Pages of "IsActivation" and "c_line", which show a step and the line that leads to it. */
enum Step {
  LEARNED,
  NOT_LEARNED,
}
/** `mode` of `getAttributeTips`: shows the given values instead of differences. */
const SHOW_VALUES = 1;
/** `mode` of `refreshItem` that also shows where to get what is missing. */
const SHOW_SOURCE = 1;
/** Values of `isLast` for `HERO_JOB_STAR`. */
const FURTHER_LEVEL = 1;
const LAST_LEVEL = 2;

const PLACES = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const;
type Place = (typeof PLACES)[number];
type JobItem = UiOf<'Hero3/com_transfer.lis_job_item'>;

/**
 * The second job of a hero. The player chooses one of two jobs; the hero then learns it step by step, ten steps a
 * level.
 */
export class HeroinfoUI_Transfer extends Page<'Hero3/com_transfer'> {
  /** The shown level of the second job. */
  Joblv = 1;
  /** 1 while the hero automatically learns all remaining steps in the current level of his second job, else 0. */
  tenClick = 0;
  private readonly jobNum = 2;
  private hero!: HeroDataClass;
  /**
   * What the page showed last: id of the hero, his second job and its last learned step. `setData` compares these
   * values with the new ones to detect that this hero has learned a step.
   */
  private shownStep = { id: 0, site: 0, job: 0 };

  constructor() {
    super('Hero3/com_transfer');
    this.name = 'HeroinfoUI_Transfer';
    const { view } = this;
    view.getChild('lis_job').itemRenderer = (index: number, item: JobItem) => this.drawJob(index, item);
    view.getChild('lis_claim').itemRenderer = (index: number, item: UiOf<'Hero3/com_transfer.lis_claim_item'>) =>
      this.drawClaim(index, item);
    view.getChild('btn_L').onClick(this, this.show, [View.STEPS]);
    view.getChild('btn_R').onClick(this, () => {
      this.endRun();
      this.show(View.JOBS);
    });
    view.getChild('btn_Up').onClick(this, () => this.needNextCost() && HeroLogic.sendHeroUpJobLvReq(this.hero.uid));
    view.getChild('btn_Up_one').onClick(this, this.startRun);
    view
      .getChild('btn_skill_infor')
      .onClick(this, () => openPanel(PanelManageIdx.HERO_JOB_DETAIL, { LV: this.Joblv, heroData: this.hero }));
    view
      .getChild('com_cost_item')
      .onClick(this, () =>
        openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, { itemID: Number(this.costs[1]?.split(':')[1]) }),
      );
  }

  /** Star and training rank that the hero needs for a second job. */
  private get claimData(): string[] {
    return splitList(jobRow(100 * this.hero.job + 1)?.claim);
  }

  /** Costs of the next step: silver, then an item. */
  private get costs(): string[] {
    return splitList(nextJobCost(this.hero));
  }

  /** Shows the second job of a hero. If he has just learned a step, `animate` is true and the step lights up. */
  setData(hero: HeroDataClass = this.hero, animate?: boolean | number): void {
    const { view } = this;
    const change = this.takeChange(hero, animate);
    this.hero = hero;
    HeroData.getHeroNameCom(hero, view.getChild('com_heroname'));
    view.setPage('c_state', !!hero.secondJob);
    const { claimData: requirements } = this;
    view.getChild('lis_claim').numItems = requirements.length;
    const hasLearnedStep = change === Change.STEP_LEARNED;
    if (!hasLearnedStep) {
      // Ends the automatic learning. A hero without a second job first sees both jobs.
      this.endRun();
      const firstTab = hero.secondJob ? View.STEPS : View.JOBS;
      this.show(change === Change.SAME_JOB ? this.openTab : firstTab);
    }
    if (!hero.secondJob) return;

    // The tab with the steps has the name of the hero's second job; the tab with both jobs has the name of the other.
    // A hero with the job 3 can have the second job 301 or 302.
    const otherJob = 100 * hero.job + (hero.secondJob % 10 === 1 ? 2 : 1);
    view.getChild('btn_L').title = secondJobName(hero.secondJob);
    view.getChild('btn_R').title = secondJobName(otherJob);
    this.setSite(hasLearnedStep);
  }

  private get openTab(): View {
    return this.view.findController('c_choose')!.selectedIndex;
  }

  /**
   * Compares a hero with `shownStep`, which the page showed last, and stores his values there. `animate` is true after
   * a learned step and false after other changes. When the player opens the page, `animate` is undefined.
   */
  private takeChange(hero: HeroDataClass, animate: boolean | number | undefined): Change {
    const { id, site, job } = this.shownStep;
    this.shownStep = { id: hero.id, site: hero.jobSite, job: hero.secondJob };
    const isSameHero = id === hero.id;
    if (animate && isSameHero && site !== hero.jobSite) return Change.STEP_LEARNED;
    return animate === false && isSameHero && job === hero.secondJob ? Change.SAME_JOB : Change.OTHER_JOB;
  }

  private show(page: View): void {
    const { view } = this;
    view.setPage('c_choose', page);
    view.getChild('btn_L').setPage('c_on', page === View.STEPS);
    view.getChild('btn_R').setPage('c_on', page === View.JOBS);
    if (page === View.JOBS) view.getChild('lis_job').numItems = this.jobNum;
  }

  UpdataSilver(): void {
    if (this.openTab === View.JOBS) this.view.getChild('lis_job').numItems = this.jobNum;
  }

  override onHide(): void {
    super.onHide();
    this.endRun();
  }

  // Choosing a job

  /** Draws a requirement for the second job: the star (`index` 0) or the training rank (1). */
  private drawClaim(index: number, item: UiOf<'Hero3/com_transfer.lis_claim_item'>): void {
    const needed = Number(this.claimData[index]);
    const { star, rank } = this.hero;
    const isRank = index > 0;
    // Players see training ranks counted from 0, but `claimData` counts them from 1.
    item.getChild('title').text = TemplateReader.getLanguageById(txtCon[index], isRank ? needed - 1 : needed);
    item.setPage('c_state', (isRank ? rank : star) >= needed);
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
    showGoldPrice(item, price);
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

  // Steps of the second job

  /** Shows the ten steps of the current job level. If a step has completed a level, opens the window for it. */
  private setSite(hasLearnedStep: boolean): void {
    const { view, hero } = this;
    const { level, atTop } = jobLevel(hero);
    this.Joblv = level;
    view.setPage('c_max', atTop);
    view.getChild('text_lv').text = jobLevelName(level);
    for (const place of PLACES) this.drawStep(place, HeroData.getSiteID(hero.secondJob, level, place - 1));
    this.refreshItem();
    if (!hasLearnedStep) return;
    this.animateStep();
    if (this.isLevelComplete)
      openPanel(PanelManageIdx.HERO_JOB_STAR, {
        siteID: hero.jobSite,
        heroData: hero,
        isLast: atTop ? LAST_LEVEL : FURTHER_LEVEL,
        LV: level,
      });
  }

  /** Whether the last learned step was the final one of its level. */
  private get isLevelComplete(): boolean {
    return this.hero.jobSite % 10 === LAST_STEP_DIGIT;
  }

  /** Draws a step with the line that leads to it, and the attribute or the skill that it gives. */
  private drawStep(place: Place, site: number): void {
    const button = this.view.getChild(`btn_item${place}`);
    const row = stepRow(site);
    const { jobSite: lastLearnedSite } = this.hero;
    const state = site > lastLearnedSite ? Step.NOT_LEARNED : Step.LEARNED;
    button.setPage('IsActivation', state);
    button.getChild('ani_active').visible = false;
    // Line 1 leads to the second step, and no line to the first one.
    const line = place - 1;
    if (line) this.view.getChild(`lod_line${line as 1}`).setPage('c_line', state);

    const [attribute] = readProps(row?.prop);
    const givesSkill = !attribute;
    button.setPage('Show', givesSkill);
    // Removes the explanation of the skill that this button showed before.
    button.getChild('com_skill').offAll(explainSkill);
    if (!givesSkill) {
      const { key, share, flat } = attribute;
      const gain = share ? `${share / 100}%` : flat;
      button.getChild('lod_icon').url = `${ResConfig.UI_HEROTRANSFER}${row!.icon}.png`;
      button.getChild('text_add').text = `${HeroData.getLgIDbyNameText(key)} +${gain}`;
      return;
    }
    const skill = skillRow(row?.skill);
    const skillIcon = button.getChild('com_skill');
    skillIcon.getChild('lod_skill').url = skill ? ResConfig.getHeroSkillUrl(skill.icon || skill.id) : '';
    button.getChild('text_skill').text = skill?.name ?? '';
    if (skill) explainSkill(skillIcon, skill.id);
  }

  /**
   * Lights up the button of the step that has just been learned. After the last step of a level the page already shows
   * the next level, but the last button still lights up.
   */
  private animateStep(): void {
    const { jobSite } = this.hero;
    const place = ((jobSite % 10) + 1) as Place;
    flash(this.view.getChild(`btn_item${place}`).getChild('ani_active'));
    const [attribute] = readProps(stepRow(jobSite)?.prop);
    if (attribute) HeroData.getAttributeTips({ [attribute.key]: attribute.flat }, {}, 0, 0, SHOW_VALUES);
    if (this.tenClick) timer.once(MS_PER_STEP, this, this.continueRun);
  }

  /**
   * Shows the costs of the next step, and of all steps in this level for which the player can pay. Returns whether he
   * can pay for the next step. `mode` 1 also shows where to get what is missing.
   */
  refreshItem(mode = 0): boolean {
    const { view, hero } = this;
    const [silver, item] = this.costs;
    const canPayNext = !!silver && canPay(silver) && canPay(item);
    for (const name of ['btn_Up', 'btn_Up_one', 'btn_L'] as const) view.getChild(name).showRedPoint(canPayNext);
    const hasNextStep = !!silver && !!hero.secondJob;
    if (!hasNextStep) return false;
    const affordable = affordableSteps(jobSteps(hero));
    showPrices([view.getChild('com_costMore1'), view.getChild('com_costMore2')], affordable.cost);
    view.getChild('btn_Up_one').title = TemplateReader.getLanguageById(LEARN_TIMES_TEXT, affordable.count);
    const itemLabel = view.getChild('com_cost_item');
    ComSlot.setComSlot(itemLabel.getChild('icon'), item, false).setOnClick(false);
    itemLabel.title = ComFunConfig.frameColorCurrItem2(item);
    const silverLabel = view.getChild('com_cost_moneynew');
    silverLabel.icon = ResConfig.getUItemIconUrl(silver.split(':')[1]);
    silverLabel.title = ComFunConfig.frameColorCurrSilver(costCount(silver));
    if (mode === SHOW_SOURCE) showMissing(silver, item);
    return canPayNext;
  }

  /** Whether the player can pay for the next step. If not, shows where to get what is missing. */
  private needNextCost(): boolean {
    return this.refreshItem(SHOW_SOURCE);
  }

  // Learning all remaining steps of the level automatically

  /** Learns the first step. `animateStep` continues after each reply, until the level is complete or a step fails. */
  private startRun(): void {
    // `tenClick` is 1 while the hero learns steps automatically.
    if (this.tenClick || !this.needNextCost()) return;
    this.tenClick = 1;
    GameEventManager.on(
      GameEventType.REQUEST_FAILED,
      this,
      (code: number) => code === Proto.API.ProtoHero_HeroUpJobLvReq && this.endRun(),
    );
    this.learnStep();
  }

  private learnStep(): void {
    const { uid } = this.hero;
    HeroLogic.sendHeroUpJobLvReq(uid);
    const wasSent = Requests.isOpen(Proto.API.ProtoHero_HeroUpJobLvReq, uid);
    if (!wasSent) this.endRun();
  }

  private continueRun(): void {
    if (this.isLevelComplete || !this.needNextCost()) this.endRun();
    else this.learnStep();
  }

  private endRun(): void {
    if (!this.tenClick) return;
    this.tenClick = 0;
    timer.clear(this, this.continueRun);
    GameEventManager.offAllCaller(this);
  }
}

/** Shows what a change of the job costs; red if the player has too little gold. */
function showGoldPrice(item: JobItem, price: number): void {
  const cost = item.getChild('com_cost');
  cost.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
  cost.title = ComFunConfig.frameColor(
    price ? String(price) : TemplateReader.getLanguageById(Text.FREE),
    price > CharData.gold ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor,
  );
}

/** Shows where to get the item of a step, or the silver if only that is missing. */
function showMissing(silver: string, item: string): void {
  if (!canPay(item)) HeroData.getNeedItemFrom(item.split(':')[1], costCount(item));
  else if (!canPay(silver)) HeroData.getMoneyFrom(costCount(silver));
}

import { ComFunConfig } from '../../../core/ComFunConfig';
import { canPay, costCount, affordableSteps } from '../../../core/costs';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { readProps } from '../../../core/readProps';
import { Requests } from '../../../core/Requests';
import { ResConfig } from '../../../core/ResConfig';
import { splitList } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { timer } from '../../../engine/Timers';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showPrices } from '../../../ui/widgets/costLine';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { flash } from '../shared/flash';
import { jobLevel, jobLevelName, jobSteps, LAST_STEP_DIGIT, nextJobCost, secondJobName, stepRow } from '../shared/jobs';
import { explainSkill } from '../shared/skillCell';
import { skillRow } from '../shared/talents';
import { Page } from '../../../ui/framework/Page';
import { JobChoice } from './JobChoice';

/** Milliseconds between two steps of the second job while the hero learns them automatically. */
const MS_PER_STEP = 600;
const LEARN_TIMES_TEXT = 212148;

/** Pages of "c_choose": the steps of the current job, or the list of jobs. */
enum View {
  STEPS,
  JOBS,
}
/** Pages of "IsActivation" and "c_line", which show a step and the line that leads to it. */
enum Step {
  LEARNED,
  NOT_LEARNED,
}
/** `mode` of `getAttributeTips`: shows the given values instead of differences. */
const SHOW_VALUES = 1;
/** Values of `isLast` for `HERO_JOB_STAR`. */
const FURTHER_LEVEL = 1;
const LAST_LEVEL = 2;

const PLACES = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const;
type Place = (typeof PLACES)[number];

/**
 * The second job of a hero. The player chooses one of two jobs (`JobChoice`); the hero then learns it step by step, ten
 * steps a level.
 *
 * `setData` draws the page. After each learned step it runs again, and the step lights up (`animateStep`).
 *
 * Another button learns all remaining steps of the level: `startRun` requests the first one. After each reply,
 * `animateStep` starts a timer for `continueRun`, which requests the next one.
 */
export class HeroinfoUI_Transfer extends Page<'Hero3/com_transfer'> {
  /** The shown level of the second job. */
  Joblv = 1;
  /** 1 from `startRun` to `endRun`, while the hero learns all remaining steps of the level; else 0. */
  tenClick = 0;
  private readonly choice = new JobChoice(this.view);
  private hero!: HeroDataClass;
  /** What the page showed last: id of the hero, his second job and its last learned step. */
  private drawn = { id: 0, job: 0, step: 0 };

  constructor() {
    super('Hero3/com_transfer');
    this.name = 'HeroinfoUI_Transfer';
    const { view } = this;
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

  /** Costs of the next step: silver, then an item. */
  private get costs(): string[] {
    return splitList(nextJobCost(this.hero));
  }

  /**
   * Shows the second job of a hero. `animate` is undefined when the player opens the page, true after a learned step,
   * which then lights up, and false after other changes, which keep the open tab.
   */
  setData(hero: HeroDataClass = this.hero, animate?: boolean | number): void {
    const { view, drawn } = this;
    const isSameHero = drawn.id === hero.id;
    const hasLearnedStep = !!animate && isSameHero && drawn.step !== hero.jobSite;
    const keepsTab = animate === false && isSameHero && drawn.job === hero.secondJob;
    this.drawn = { id: hero.id, job: hero.secondJob, step: hero.jobSite };
    this.hero = hero;
    HeroData.getHeroNameCom(hero, view.getChild('com_heroname'));
    view.setPage('c_state', !!hero.secondJob);
    this.choice.setHero(hero);
    if (!hasLearnedStep) {
      this.endRun();
      // For a hero without a second job, the page opens with both jobs.
      const firstTab = hero.secondJob ? View.STEPS : View.JOBS;
      this.show(keepsTab ? this.openTab : firstTab);
    }
    if (!hero.secondJob) return;

    // The tab with the steps has the name of the hero's second job; the tab with both jobs has the name of the other.
    // A hero with the job 3 can have the second job 301 or 302.
    const otherJob = 100 * hero.job + (hero.secondJob % 10 === 1 ? 2 : 1);
    view.getChild('btn_L').title = secondJobName(hero.secondJob);
    view.getChild('btn_R').title = secondJobName(otherJob);
    this.setSite();
    if (hasLearnedStep) this.animateStep();
  }

  private get openTab(): View {
    return this.view.findController('c_choose')!.selectedIndex;
  }

  private show(page: View): void {
    const { view } = this;
    view.setPage('c_choose', page);
    view.getChild('btn_L').setPage('c_on', page === View.STEPS);
    view.getChild('btn_R').setPage('c_on', page === View.JOBS);
    if (page === View.JOBS) this.choice.showJobs();
  }

  UpdataSilver(): void {
    if (this.openTab === View.JOBS) this.choice.showJobs();
  }

  override onHide(): void {
    super.onHide();
    this.endRun();
  }

  // Steps of the second job

  /** Shows the ten steps of the current job level, and what the next one costs. */
  private setSite(): void {
    const { view, hero } = this;
    const { level, atTop } = jobLevel(hero);
    this.Joblv = level;
    view.setPage('c_max', atTop);
    view.getChild('text_lv').text = jobLevelName(level);
    // Places are counted from 1, the steps of a level from 0.
    for (const place of PLACES) this.drawStep(place, HeroData.getSiteID(hero.secondJob, level, place - 1));
    this.refreshItem();
  }

  /** Whether the last learned step was the final one of its level. `jobLevel` is then the next level already. */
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
   * Lights up the button of the step that has just been learned. If the step has completed a level, the page already
   * shows the next level: the last button still lights up, and a window shows what the level gives.
   */
  private animateStep(): void {
    const { hero } = this;
    const { jobSite } = hero;
    const place = ((jobSite % 10) + 1) as Place;
    flash(this.view.getChild(`btn_item${place}`).getChild('ani_active'));
    const [attribute] = readProps(stepRow(jobSite)?.prop);
    if (attribute) HeroData.getAttributeTips({ [attribute.key]: attribute.flat }, {}, 0, 0, SHOW_VALUES);
    if (this.tenClick) timer.once(MS_PER_STEP, this, this.continueRun);
    if (!this.isLevelComplete) return;

    const { level, atTop } = jobLevel(hero);
    openPanel(PanelManageIdx.HERO_JOB_STAR, {
      siteID: jobSite,
      heroData: hero,
      isLast: atTop ? LAST_LEVEL : FURTHER_LEVEL,
      LV: level,
    });
  }

  /** Shows the costs of the next step, and of all steps in this level for which the player can pay. */
  refreshItem(): void {
    const { view, hero } = this;
    const [silver, item] = this.costs;
    const canPayNext = !!silver && canPay(silver) && canPay(item);
    for (const name of ['btn_Up', 'btn_Up_one', 'btn_L'] as const) view.getChild(name).showRedPoint(canPayNext);
    const hasNextStep = !!silver && !!hero.secondJob;
    if (!hasNextStep) return;
    const affordable = affordableSteps(jobSteps(hero));
    showPrices([view.getChild('com_costMore1'), view.getChild('com_costMore2')], affordable.cost);
    view.getChild('btn_Up_one').title = TemplateReader.getLanguageById(LEARN_TIMES_TEXT, affordable.count);
    const itemLabel = view.getChild('com_cost_item');
    ComSlot.setComSlot(itemLabel.getChild('icon'), item, false).setOnClick(false);
    itemLabel.title = ComFunConfig.frameColorCurrItem2(item);
    const silverLabel = view.getChild('com_cost_moneynew');
    silverLabel.icon = ResConfig.getUItemIconUrl(silver.split(':')[1]);
    silverLabel.title = ComFunConfig.frameColorCurrSilver(costCount(silver));
  }

  /** Whether the player can pay for the next step. If not, shows where to get what is missing. */
  private needNextCost(): boolean {
    const [silver, item] = this.costs;
    const hasNextStep = !!silver && !!this.hero.secondJob;
    if (!hasNextStep) return false;
    if (!canPay(item)) HeroData.getNeedItemFrom(item.split(':')[1], costCount(item));
    else if (!canPay(silver)) HeroData.getMoneyFrom(costCount(silver));
    else return true;
    return false;
  }

  // Learning all remaining steps of the level automatically

  private startRun(): void {
    if (this.tenClick || !this.needNextCost()) return;
    this.tenClick = 1;
    GameEventManager.on(
      GameEventType.REQUEST_FAILED,
      this,
      (code: number) => code === Proto.API.ProtoHero_HeroUpJobLvReq && this.endRun(),
    );
    this.learnStep();
  }

  /** Requests a step. The reply calls `setData` and so `animateStep`. */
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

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
const txtCon = [Text.STAR, Text.TRAINING_RANK];
const LEARN_TIMES_TEXT = 212148;
const ASK_FIRST_TEXT = 212054;
const ASK_FREE_TEXT = 212052;
const ASK_PRICED_TEXT = 212043;

enum View {
  steps,
  jobs,
}
enum Job {
  first,
  current,
  other,
}

const PLACES = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10] as const;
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
    view.getChild('btn_L').onClick(this, this.show, [View.steps]);
    view.getChild('btn_R').onClick(this, () => {
      this.endRun();
      this.show(View.jobs);
    });
    view.getChild('btn_Up').onClick(this, () => this.refreshItem(1) && HeroLogic.sendHeroUpJobLvReq(this.hero.uid));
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

  private get claimData(): string[] {
    return splitList(jobRow(100 * this.hero.job + 1)?.claim);
  }

  /** Costs of the next step: silver, then an item. */
  private get costs(): string[] {
    return splitList(nextJobCost(this.hero));
  }

  /** `animate` is true after a step has been learned. */
  setData(hero: HeroDataClass = this.hero, animate?: boolean | number): void {
    const { view, shownStep } = this;
    this.hero = hero;
    this.shownStep = { id: hero.id, site: hero.jobSite, job: hero.secondJob };
    const stepped = !!animate && shownStep.id === hero.id && shownStep.site !== hero.jobSite;
    const stays = animate === false && shownStep.id === hero.id && shownStep.job === hero.secondJob;
    if (!stepped) this.endRun();
    HeroData.getHeroNameCom(hero, view.getChild('com_heroname'));
    view.setPage('c_state', hero.secondJob ? 1 : 0);
    view.getChild('lis_claim').numItems = this.claimData.length;
    if (stays) this.show(view.findController('c_choose')!.selectedIndex);
    else if (!stepped) this.show(hero.secondJob ? View.steps : View.jobs);
    if (!hero.secondJob) return;
    const other = 100 * hero.job + (hero.secondJob % 10 === 1 ? 2 : 1);
    view.getChild('btn_L').title = secondJobName(hero.secondJob);
    view.getChild('btn_R').title = secondJobName(other);
    this.setSite(stepped);
  }

  private show(page: View): void {
    const { view } = this;
    view.setPage('c_choose', page);
    view.getChild('btn_L').setPage('c_on', page === View.steps);
    view.getChild('btn_R').setPage('c_on', page === View.jobs);
    if (page === View.jobs) view.getChild('lis_job').numItems = this.jobNum;
  }

  UpdataSilver(): void {
    if (this.view.findController('c_choose')!.selectedIndex === View.jobs)
      this.view.getChild('lis_job').numItems = this.jobNum;
  }

  override onHide(): void {
    super.onHide();
    this.endRun();
  }

  // Choosing a job

  private drawClaim(index: number, item: UiOf<'Hero3/com_transfer.lis_claim_item'>): void {
    const wanted = Number(this.claimData[index]);
    const { star, rank } = this.hero;
    // Players see training ranks counted from 0, but `claimData` counts them from 1.
    item.getChild('title').text = TemplateReader.getLanguageById(txtCon[index], index ? wanted - 1 : wanted);
    item.setPage('c_state', (index ? rank : star) >= wanted);
  }

  private stateOf(job: number): Job {
    const { secondJob } = this.hero;
    if (!secondJob) return Job.first;
    return secondJob === job ? Job.current : Job.other;
  }

  /** Price of changing the job. Every further change on the same day costs more. */
  private get price(): number {
    const prices = splitList(TemplateReader.getGameConfig(Setting.JOB_CHANGE_PRICES));
    return Number(nextPrice(prices, HeroData.TransferTime));
  }

  private drawJob(index: number, item: JobItem): void {
    const { hero, price } = this;
    const job = 100 * hero.job + index + 1;
    const row = jobRow(job);
    if (!row) return;
    const state = this.stateOf(job);
    const met = HeroData.getIssatisfied(hero, this.claimData);
    item.setPage('c_state', state);
    item.setPage('c_claim', met ? 0 : 1);
    item.getChild('text_title').text = row.name;
    item.getChild('text_desc').text = row.desc;
    const cost = item.getChild('com_cost');
    cost.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    cost.title = ComFunConfig.frameColor(
      price ? String(price) : TemplateReader.getLanguageById(Text.FREE),
      price > CharData.gold ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor,
    );
    const button = item.getChild('btn_choose');
    button.showRedPoint(state === Job.first && met);
    press(button, this, () => this.chooseJob(job));
    const skills = splitList(row.skill).map((entry) => entry.split(':').map(Number));
    const list = item.getChild('lst_item');
    list.itemRenderer = (place: number, slot: SkillSlot) => {
      const [site, skill] = skills[place];
      const learned = job === hero.secondJob && hero.jobSite >= site;
      showSkill(slot, skill, 0, learned ? Look.learned : Look.ofJob);
      explainSkill(slot, skill);
      slot.getChild('txt_job').text = TemplateReader.getLanguageById(
        Text.JOB_LEVEL,
        jobLevelName(Number(stepRow(site)?.lv)),
      );
    };
    list.numItems = skills.length;
  }

  private chooseJob(job: number): void {
    const { hero, price } = this;
    const state = this.stateOf(job);
    if (state === Job.current) return;
    if (!HeroData.getIssatisfied(hero, this.claimData)) {
      prompt(Text.CONDITIONS_NOT_MET);
      return;
    }
    if (state === Job.other && CharData.isShortOfGold(price)) return;
    const name = jobRow(job)?.name;
    const question = () => {
      if (state === Job.first) return TemplateReader.getLanguageById(ASK_FIRST_TEXT, name);
      return price
        ? TemplateReader.getLanguageById(ASK_PRICED_TEXT, [
            price,
            HeroData.getNameByID(GameDataConfig.RESOURCE_ID_GOLD),
            name,
          ])
        : TemplateReader.getLanguageById(ASK_FREE_TEXT, name);
    };
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      about: () => [this.price, this.stateOf(job)].join(),
      content: question(),
      okHandler: Callback.of(null, () => HeroLogic.sendHeroSelectJob(hero.uid, job)),
    });
  }

  // Steps of the second job

  private setSite(animate: boolean): void {
    const { view, hero } = this;
    const { level, atTop } = jobLevel(hero);
    this.Joblv = level;
    view.setPage('c_max', atTop);
    view.getChild('text_lv').text = jobLevelName(level);
    for (const place of PLACES) this.drawStep(place, HeroData.getSiteID(hero.secondJob, level, place - 1));
    this.refreshItem();
    if (!animate) return;
    this.animateStep();
    if (hero.jobSite % 10 === LAST_STEP_DIGIT)
      openPanel(PanelManageIdx.HERO_JOB_STAR, {
        siteID: hero.jobSite,
        heroData: hero,
        isLast: atTop ? 2 : 1,
        LV: level,
      });
  }

  private drawStep(place: (typeof PLACES)[number], site: number): void {
    const { view } = this;
    const button = view.getChild(`btn_item${place}`);
    const row = stepRow(site);
    const later = site > this.hero.jobSite ? 1 : 0;
    button.setPage('IsActivation', later);
    button.getChild('ani_active').visible = false;
    if (place > 1) view.getChild(`lod_line${(place - 1) as 1}`).setPage('c_line', later);
    const [prop] = readProps(row?.prop);
    button.setPage('Show', prop ? 0 : 1);
    const tip = button.getChild('com_skill');
    tip.offAll(explainSkill);
    if (prop) {
      button.getChild('lod_icon').url = `${ResConfig.UI_HEROTRANSFER}${row!.icon}.png`;
      button.getChild('text_add').text =
        `${HeroData.getLgIDbyNameText(prop.key)} +${prop.share ? `${prop.share / 100}%` : prop.flat}`;
    } else {
      const skill = skillRow(row?.skill);
      tip.getChild('lod_skill').url = skill ? ResConfig.getHeroSkillUrl(skill.icon) : '';
      button.getChild('text_skill').text = skill?.name ?? '';
      if (skill) explainSkill(tip, skill.id);
    }
  }

  /**
   * Lights up the button of the step that has just been learned. After the last step of a level the page already shows
   * the next level, but the last button still lights up.
   */
  private animateStep(): void {
    const { jobSite } = this.hero;
    flash(this.view.getChild(`btn_item${((jobSite % 10) + 1) as (typeof PLACES)[number]}`).getChild('ani_active'));
    const [prop] = readProps(stepRow(jobSite)?.prop);
    if (prop) HeroData.getAttributeTips({ [prop.key]: prop.flat }, {}, 0, 0, 1);
    if (this.tenClick) timer.once(MS_PER_STEP, this, this.continueRun);
  }

  /**
   * Shows the cost of the next step and returns whether the player can pay it. `mode` 1 also shows where to get what is
   * missing.
   */
  refreshItem(mode = 0): boolean {
    const {
      view,
      hero,
      costs: [silver, item],
    } = this;
    const ready = !!silver && canPay(silver) && canPay(item);
    for (const name of ['btn_Up', 'btn_Up_one', 'btn_L'] as const) view.getChild(name).showRedPoint(ready);
    if (!silver || !hero.secondJob) return false;
    const levelCost = affordableSteps(jobSteps(hero));
    showPrices([view.getChild('com_costMore1'), view.getChild('com_costMore2')], levelCost.cost);
    view.getChild('btn_Up_one').title = TemplateReader.getLanguageById(LEARN_TIMES_TEXT, levelCost.count);
    const goods = view.getChild('com_cost_item');
    ComSlot.setComSlot(goods.getChild('icon'), item, false).setOnClick(false);
    goods.title = ComFunConfig.frameColorCurrItem2(item);
    const money = view.getChild('com_cost_moneynew');
    money.icon = ResConfig.getUItemIconUrl(silver.split(':')[1]);
    money.title = ComFunConfig.frameColorCurrSilver(costCount(silver));
    if (mode === 1 && !canPay(item)) HeroData.getNeedItemFrom(item.split(':')[1], costCount(item));
    else if (mode === 1 && !canPay(silver)) HeroData.getMoneyFrom(costCount(silver));
    return ready;
  }

  // Learning all remaining steps of the level automatically

  private startRun(): void {
    if (this.tenClick || !this.refreshItem(1)) return;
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
    if (!Requests.isOpen(Proto.API.ProtoHero_HeroUpJobLvReq, uid)) this.endRun();
  }

  private continueRun(): void {
    if (this.hero.jobSite % 10 === LAST_STEP_DIGIT || !this.refreshItem(1)) this.endRun();
    else this.learnStep();
  }

  private endRun(): void {
    if (!this.tenClick) return;
    this.tenClick = 0;
    timer.clear(this, this.continueRun);
    GameEventManager.offAllCaller(this);
  }
}

import { ComFunConfig } from '../../../core/ComFunConfig';
import { costCount, affordableSteps } from '../../../core/costs';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { GameEventType } from '../../../core/GameEventType';
import { guideDone } from '../../../core/guide';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { prompt } from '../../../core/prompt';
import { Requests } from '../../../core/Requests';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { timer } from '../../../engine/Timers';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { showPrices } from '../../../ui/widgets/costLine';
import { HeroData } from '../../heroes/HeroData';
import type { HeroDataClass } from '../../heroes/HeroDataClass';
import { HeroLogic } from '../../heroes/HeroLogic';
import { talentSteps } from '../../heroes/rules';
import { flash } from '../shared/flash';
import { showTag, SITES_PER_PAGE, skillRow, talentGains, talentToObject } from '../shared/talents';
import { explainSkill } from '../shared/skillCell';
import type { PageHost } from '../shared/UnitPage';
import { Page } from '../../../ui/framework/Page';
import { TalentCurrency } from '../../heroes/talents';

/** Milliseconds between two new talent sites that light up one after the other. */
const MS_PER_SITE = 500;
/** Values of `mode` in `setData`. */
const ACTIVATED_MODE = 0;
const OPENED_MODE = 1;
const NEEDS_LEVEL_TEXT = 105370;
const FIRST_SKILL_TEXT = 201227;
const FURTHER_SKILL_TEXT = 201226;
const PAGE_TEXT = 204007;
const OPENS_AT_TEXT = 212067;
/** `mode` of `getAttributeTips`: shows the given values instead of differences. */
const SHOW_VALUES = 1;

/** Pages of "IsComplete": whether the player can activate the next site. */
enum State {
  OPEN,
  COMPLETE,
  NEEDS_HERO_LEVEL,
  NEEDS_STAR,
}
/** Pages of "IsActivation" and "c_line", which show a site and the line that leads to it. */
enum Site {
  ACTIVE,
  INACTIVE,
}
/** Pages of "c_skill": how far the hero has come with the talent skill. */
enum TalentSkill {
  NOT_LEARNED,
  LEARNED,
  HIGHEST_LEVEL,
}
/** What one tap activates; also the `mode` of the request. */
enum Activation {
  ONE_SITE,
  REST_OF_PAGE,
}

const PLACES = [0, 1, 2, 3, 4, 5, 6, 7, 8] as const;
type Place = (typeof PLACES)[number];

/**
 * The talents of a hero: sites that are activated one after the other, nine to a page. `activateSites` sends the
 * request. After the reply, `setData` lets the new sites light up (`showGains`), until `ChangePage` or a tap
 * (`stopTween`) ends this.
 */
export class HeroInfoUI_Talent extends Page<'Hero3/HeroInfoUI_Talent'> {
  _HeroAttributes: HeroDataClass | undefined;
  /** The shown page of sites, counted from 0. */
  Floor = 0;
  /** Whether the animation of newly learned talents is running. */
  stopMovie = false;

  constructor(private readonly host: PageHost) {
    super('Hero3/HeroInfoUI_Talent');
    const { view } = this;
    view.getChild('btn_UpTalent_ltx').onClick(this, this.UpTalent);
    view.getChild('btn_UpTalent_ltx2').onClick(this, this.UpTalentS);
    view
      .getChild('btn_chakan')
      .onClick(this, () => openPanel(PanelManageIdx.HERO_TALENTINTRPOPUP, { heroID: this.hero.id }));
    view
      .getChild('btn_yl')
      .onClick(this, () => openPanel(PanelManageIdx.HERO_TALENT_SKILL_PRE, { heroID: this.hero.id }));
    view
      .getChild('com_cost_money')
      .getChild('icon')
      .onClick(this, () => HeroData.getMoneyFrom(this.next.silver));
    view
      .getChild('com_cost_item')
      .getChild('icon')
      .onClick(this, () => HeroData.getSoulFrom(this.hero, this.next.stones));
    host.talentMask.onClick(this, this.stopTween);
  }

  private get hero(): HeroDataClass {
    return this._HeroAttributes!;
  }

  private get pages(): number {
    return Math.floor(HeroData.getMaxTalentSite() / SITES_PER_PAGE);
  }

  /** Cost of the next talent site, and the hero level that it needs. */
  private get next(): { silver: number; stones: number; level: number } {
    const row = HeroData.getTalentLv(this.hero.talentSite);
    return { silver: costCount(row?.cost), stones: Number(row?.num) || 0, level: Number(row?.lvlimit) || 0 };
  }

  /** Shows the number and the price of the sites that one tap can activate: at most those left on the page. */
  private showPageCost(): void {
    const { view, hero } = this;
    const { id, lv: level, talentSite: reached } = hero;
    const sitesLeftOnPage = talentSteps({ id, level, reached }, (site) =>
      TemplateReader.getTemplateById(TemplateReader.HEROTALENTLV, site),
    );
    const affordable = affordableSteps(sitesLeftOnPage);
    showPrices([view.getChild('com_costMore1'), view.getChild('com_costMore2')], affordable.cost);
    view.getChild('btn_UpTalent_ltx2').title = TemplateReader.getLanguageById(Text.ACTIVATE_TIMES, affordable.count);
  }

  /**
   * Whether the player has paid for new talents and their animation has not ended. The shown prices then count down and
   * must not be redrawn.
   */
  private get isPaying(): boolean {
    return this.stopMovie || Requests.isOpen(Proto.API.ProtoHero_HeroActivateTalentReq, this.hero.uid);
  }

  /** Number of this hero's talent stones that the player has. */
  private get stones(): number {
    return CharData.getResValue(GameDataConfig.HERO_TALENT_STONE + this.hero.id);
  }

  /** Shows the talents of a hero. After an activation (`ACTIVATED_MODE`) the new sites light up one after the other. */
  setData(hero: HeroDataClass | undefined = this._HeroAttributes, mode: number | boolean = OPENED_MODE): void {
    if (!hero) return;
    this._HeroAttributes = hero;
    this.endAnimation();
    const { inst } = HeroData;
    const wasActivated = hero.id === inst.upTalentHeroId;
    // The last site that the hero had before his latest activation; his present one if he has no new sites.
    const lastOldSite = wasActivated ? (inst.lastSite ?? hero.talentSite) : hero.talentSite;
    // The new sites light up only once.
    if (wasActivated) inst.lastSite = hero.talentSite;
    const newSites = hero.talentSite - lastOldSite;
    const hasNewSites = newSites > 0;
    // The window shows the hero's new power when the animation has ended.
    if (hasNewSites) GameEventManager.event(GameEventType.HERO_TALENT_POWER, [MS_PER_SITE * newSites]);
    if (hasNewSites && mode === ACTIVATED_MODE) this.showGains(lastOldSite);
    else this.showAll();
  }

  private get state(): State {
    const { hero } = this;
    if (hero.star < HeroData.TFStar) return State.NEEDS_STAR;
    if (hero.talentSite >= HeroData.getMaxTalent()) return State.COMPLETE;
    return hero.lv < this.next.level ? State.NEEDS_HERO_LEVEL : State.OPEN;
  }

  /** Shows the page of sites that contains the next one, its cost, and the talent skill. */
  private showAll(): void {
    const { view, hero, next } = this;
    // Pages are counted from 0. After the last site, the last page stays.
    this.Floor = Math.min(Math.floor(hero.talentSite / SITES_PER_PAGE), this.pages - 1);
    view.setPage('IsComplete', this.state);
    view.getChild('text_ltx3').text = TemplateReader.getLanguageById(NEEDS_LEVEL_TEXT, next.level);
    view.getChild('text_noopen').text = TemplateReader.getLanguageById(OPENS_AT_TEXT, HeroData.TFStar);

    const silverIcon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_SILVER);
    view.getChild('com_cost_money').icon = view.getChild('com_cost_moneynew').icon = silverIcon;
    const stone = `${ComSlot.ITEM}:${GameDataConfig.HERO_TALENT_STONE + hero.id}:1`;
    ComSlot.setComSlot(view.getChild('com_cost_item').getChild('icon'), stone, false).setOnClick(false);
    // Stores the player's silver and stones: the next animation counts down from them.
    HeroData.upDataNowUpSiver(hero);
    this.showCountdown(false);
    this.UpdataSilver();
    this.showStones();

    this.drawSites(hero.talentSite);
    this.showTalentSkillInfo();
  }

  /**
   * During the animation a second label counts the silver down site by site. The player has already paid for all of
   * them.
   */
  private showCountdown(isAnimating: boolean): void {
    this.view.getChild('com_cost_moneynew').visible = isAnimating;
    this.view.getChild('com_cost_money').visible = !isAnimating;
  }

  /** Whether the page offers the next site. If not, a text on the page says why. */
  private get isNextOffered(): boolean {
    return this.view.findController('IsComplete')!.selectedIndex === State.OPEN;
  }

  /** Shows what the next site costs, and red dots if the player can activate it. Called when his silver has changed. */
  UpdataSilver(): void {
    const { view, hero, next } = this;
    const canPayNext = this.stones >= next.stones && CharData.silver >= next.silver;
    // `isNextOffered` is false if all sites are active, or if the hero lacks a star or a level.
    const canActivate = this.isNextOffered && canPayNext && hero.lv >= next.level;
    view.getChild('com_cost_money').title = ComFunConfig.frameColorCurrSilver(next.silver);
    view.getChild('btn_UpTalent_ltx').showRedPoint(canActivate);
    view.getChild('btn_UpTalent_ltx2').showRedPoint(canActivate);
    // The price of all sites on the page stays while new sites light up.
    if (!this.isPaying) this.showPageCost();
  }

  refreshItem(): void {
    if (this.isPaying) return;
    this.showStones();
    this.showPageCost();
  }

  private showStones(): void {
    this.view.getChild('com_cost_item').title = ComFunConfig.frameAbridgeColorCurrAndNeed(
      this.stones,
      this.next.stones,
    );
  }

  // Drawing the talent sites

  /** Draws the nine sites of the shown page. Those up to `reachedSite` are active. */
  private drawSites(reachedSite: number): void {
    const pageNumber = TemplateReader.getLanguageById(GameDataConfig.CHINA_NUM[this.Floor]);
    this.view.getChild('text_prompt').text = TemplateReader.getLanguageById(PAGE_TEXT, pageNumber);
    for (const place of PLACES) {
      const site = SITES_PER_PAGE * this.Floor + place + 1;
      this.drawContent(place, site);
      this.drawSite(place, site <= reachedSite);
    }
  }

  /** Shows what a talent site (a single talent) gives: an attribute, or a level of the talent skill. */
  private drawContent(place: Place, site: number): void {
    const skillsBySite = talentToObject(this.hero.talentSkill);
    const [firstSkillSite] = skillsBySite.keys();
    const skill = skillsBySite.get(site);
    const button = this.view.getChild(`btn_talent${place}`);
    const givesSkill = !!skill;
    button.setPage('Show', givesSkill);
    button.getChild('ani_active').visible = false;
    const skillIcon = button.getChild('com_skill');
    // Removes the explanation of the skill that this button showed before.
    skillIcon.offAll(explainSkill);
    if (!givesSkill) {
      button.getChild('text_add').text = this.getAttributesStr(site);
      return;
    }
    const isFirstLevel = site === firstSkillSite;
    const levelLabel = isFirstLevel ? FIRST_SKILL_TEXT : FURTHER_SKILL_TEXT;
    skillIcon.getChild('lod_skill').url = ResConfig.getHeroSkillUrl(skillRow(skill)?.icon || skill);
    button.getChild('text_skill').text = TemplateReader.getLanguageById(levelLabel);
    explainSkill(skillIcon, skill);
  }

  /** Shows whether a site is active, together with the line that leads to it. */
  private drawSite(place: Place, isActive: boolean): void {
    const page = isActive ? Site.ACTIVE : Site.INACTIVE;
    this.view.getChild(`btn_talent${place}`).setPage('IsActivation', page);
    if (place) this.view.getChild(`lod_line${place}`).setPage('c_line', page);
  }

  getAttributesStr(site: number): string {
    return Object.entries(talentGains(this.hero)(site))
      .map(([key, value]) => `${TemplateReader.getPropertyToName(key)} +${value}`)
      .join(' ');
  }

  // Animation of new sites

  /**
   * Lets the newly activated talent sites light up one after the other, if they are on the same page as the last one.
   * `lastOldSite` is the last site before them. A mask blocks taps on the window until the end.
   */
  private showGains(lastOldSite: number): void {
    this.Floor = Math.floor((this.hero.talentSite - 1) / SITES_PER_PAGE);
    this.host.talentMask.visible = true;
    this.stopMovie = true;
    this.drawSites(lastOldSite);
    this.showCountdown(true);
    const sitesOfPage = PLACES.map((place) => SITES_PER_PAGE * this.Floor + place + 1);
    const newSites = sitesOfPage.filter((site) => site > lastOldSite && site <= this.hero.talentSite);
    newSites.forEach((site, i) => timer.once(MS_PER_SITE * i, this, () => this.ChangeSelected(site, lastOldSite)));
    // `ChangePage` ends the animation and removes the mask.
    timer.once(MS_PER_SITE * newSites.length, this, this.ChangePage);
  }

  /**
   * Lights up a new site and shows what it gives: a window for a new level of the talent skill, or floating texts for
   * attributes. The shown silver and stones count down by the price of all sites since `lastOldSite`.
   */
  private ChangeSelected(site: number, lastOldSite: number): void {
    const { view, hero } = this;
    // The labels also show the price of the next site. After the last site of all there is none.
    const hasNextSite = site < HeroData.getMaxTalent();
    if (hasNextSite) {
      const paidSites = site - lastOldSite;
      const restOf = (currency: TalentCurrency) =>
        HeroData.getCostUpTalentResourse(lastOldSite + 1, paidSites, currency);
      view.getChild('com_cost_moneynew').title = restOf(TalentCurrency.SILVER);
      view.getChild('com_cost_item').title = restOf(TalentCurrency.STONES);
    }
    const place = ((site - 1) % SITES_PER_PAGE) as Place;
    this.drawSite(place, true);
    flash(view.getChild(`btn_talent${place}`).getChild('ani_active'));
    const givesSkill = talentToObject(hero.talentSkill).has(site);
    if (givesSkill) this.showHerpUpdata();
    else HeroData.getAttributeTips(talentGains(hero)(site), {}, 0, 0, SHOW_VALUES);
  }

  /** Ends the animation. If the last page is not complete, a text may say why no further site was activated. */
  private ChangePage(): void {
    const { talentSite, id } = this.hero;
    this.endAnimation();
    this.showAll();
    const isPageComplete = talentSite % SITES_PER_PAGE === 0;
    if (!isPageComplete) HeroData.getCountiSendUp(talentSite, id);
  }

  private endAnimation(): void {
    timer.clearAll(this);
    this.stopMovie = this.host.talentMask.visible = false;
  }

  /** A tap skips the rest of the animation. */
  stopTween(): void {
    if (!this.stopMovie) return;
    this.endAnimation();
    this.showAll();
    const hasReachedSkill = talentToObject(this.hero.talentSkill).has(this.hero.talentSite);
    if (hasReachedSkill) this.showHerpUpdata();
  }

  override onHide(): void {
    super.onHide();
    this.endAnimation();
  }

  // The talent skill

  /** Shows the talent skill of the hero with the level that he has reached. */
  private showTalentSkillInfo(): void {
    const { view, hero } = this;
    // Each level of the talent skill is a skill of its own.
    const skillsByLevel = HeroData.getTalent(hero.talentSkill);
    const [firstSkill] = skillsByLevel;
    const skill = skillRow(firstSkill);
    if (!skill) return;
    const reachedLevel = HeroData.getRightTalentIDX(hero) + 1;
    view.setPage('c_skill', talentSkillState(reachedLevel, skillsByLevel.length));
    view.getChild('text_skillname').text = skill.name;
    showTag(view.getChild('com_tips1'), firstSkill);
    view.getChild('com_tips2').title = TemplateReader.getLanguageById(Text.HERO_LEVEL, reachedLevel);
    const learnedSkills = HeroData.getTalentSkillAry(hero.talentSkill, hero.talentSite);
    view.getChild('text_skilldesc').text = learnedSkills.length
      ? HeroData.getSkillDescs(learnedSkills, hero.id)
      : HeroData.getSkillDesc(firstSkill, 1, hero.id);
  }

  /** Opens the window that shows the new level of the talent skill next to the previous one. */
  private showHerpUpdata(): void {
    const { id, talentSkill, talentSite } = this.hero;
    // The index of the new level, counted from 0, is the number of the previous one.
    const previousLevel = HeroData.getRightTalentIDX(this.hero);
    const hasPreviousLevel = previousLevel > 0;
    GameEventManager.event(GameEventType.HERO_RED_POINT);
    openPanel(PanelManageIdx.COMMON_HERO_TALENTSKILL, {
      ID: id,
      skillLv: previousLevel,
      skillIDs: HeroData.getTalentSkillAry(talentSkill, talentSite),
      preskillIDs: hasPreviousLevel ? HeroData.getTalentSkillAry(talentSkill, talentSite - 1) : [],
    });
  }

  // Activating sites

  /** Activates one site. */
  UpTalent(): void {
    this.activateSites(Activation.ONE_SITE);
    guideDone();
  }

  /** Activates sites up to the end of the page, as far as the player can pay for them. */
  UpTalentS(): void {
    this.activateSites(Activation.REST_OF_PAGE);
  }

  /** Requests the activation of talent sites, or shows what is missing for the next one. */
  private activateSites(mode: Activation): void {
    const { hero, next, stones } = this;
    if (!this.isNextOffered) {
      // The page itself says if all sites are active or the hero lacks a star.
      if (hero.lv < next.level) prompt(Text.HERO_LEVEL_TOO_LOW);
      return;
    }
    // After the animation, this decides whether a text says why no further talent was activated.
    HeroData.inst.talentUpType = mode;
    if (stones < next.stones) {
      HeroData.getSoulFrom(hero, next.stones);
      return;
    }
    if (CharData.silver < next.silver) {
      HeroData.getMoneyFrom(next.silver);
      return;
    }
    // Stores the player's silver and stones: the animation counts down from them.
    HeroData.upDataNowUpSiver(hero);
    HeroLogic.sendActivateHeroTalent(hero.uid, mode);
  }
}

/** `reachedLevel`: 0 if the hero has not learned the skill. */
function talentSkillState(reachedLevel: number, highestLevel: number): TalentSkill {
  if (reachedLevel < 1) return TalentSkill.NOT_LEARNED;
  return reachedLevel === highestLevel ? TalentSkill.HIGHEST_LEVEL : TalentSkill.LEARNED;
}

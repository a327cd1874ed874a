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

/** Milliseconds between two new talent sites that light up one after the other. */
const MS_PER_SITE = 500;
const ACTIVATED_MODE = 0;
const OPENED_MODE = 1;
const NEEDS_LEVEL_TEXT = 105370;
const FIRST_SKILL_TEXT = 201227;
const FURTHER_SKILL_TEXT = 201226;
const PAGE_TEXT = 204007;
const OPENS_AT_TEXT = 212067;

enum State {
  open,
  complete,
  level,
  closed,
}

const PLACES = [0, 1, 2, 3, 4, 5, 6, 7, 8] as const;
type Place = (typeof PLACES)[number];

/** The talents of a hero: sites that are activated one after the other, nine to a page. */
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

  /**
   * Shows how many sites the second button activates, and their price. One tap activates sites only up to the end of
   * the page.
   */
  private showPageCost(): void {
    const { view, hero } = this;
    const { id, lv: level, talentSite: reached } = hero;
    const pageCost = affordableSteps(
      talentSteps({ id, level, reached }, (site) => TemplateReader.getTemplateById(TemplateReader.HEROTALENTLV, site)),
    );
    showPrices([view.getChild('com_costMore1'), view.getChild('com_costMore2')], pageCost.cost);
    view.getChild('btn_UpTalent_ltx2').title = TemplateReader.getLanguageById(Text.ACTIVATE_TIMES, pageCost.count);
  }

  /**
   * Whether the player has paid for new talents and their animation has not ended. The shown prices then count down and
   * must not be redrawn.
   */
  private get isPaying(): boolean {
    return this.stopMovie || Requests.isOpen(Proto.API.ProtoHero_HeroActivateTalentReq, this.hero.uid);
  }

  private get stones(): number {
    return CharData.getResValue(GameDataConfig.HERO_TALENT_STONE + this.hero.id);
  }

  /** With `mode` 0, sites that have just been activated light up one after the other. */
  setData(hero: HeroDataClass | undefined = this._HeroAttributes, mode: number | boolean = OPENED_MODE): void {
    if (!hero) return;
    this._HeroAttributes = hero;
    this.endAnimation();
    const { inst } = HeroData;
    const raised = hero.id === inst.upTalentHeroId;
    const before = inst.lastSite ?? hero.talentSite;
    const gained = raised ? hero.talentSite - before : 0;
    if (raised) inst.lastSite = hero.talentSite;
    if (gained > 0) GameEventManager.event(GameEventType.HERO_TALENT_POWER, [MS_PER_SITE * gained]);
    if (mode === ACTIVATED_MODE && gained > 0) this.showGains(before);
    else this.showAll();
  }

  private showAll(): void {
    const { view, hero, next } = this;
    const { talentSite } = hero;
    this.Floor = Math.min(Math.floor(talentSite / SITES_PER_PAGE), this.pages - 1);
    const stateOf = () => {
      if (hero.star < HeroData.TFStar) return State.closed;
      if (talentSite >= HeroData.getMaxTalent()) return State.complete;
      return hero.lv < next.level ? State.level : State.open;
    };
    view.setPage('IsComplete', stateOf());
    view.getChild('text_ltx3').text = TemplateReader.getLanguageById(NEEDS_LEVEL_TEXT, next.level);
    view.getChild('text_noopen').text = TemplateReader.getLanguageById(OPENS_AT_TEXT, HeroData.TFStar);
    const icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_SILVER);
    view.getChild('com_cost_money').icon = view.getChild('com_cost_moneynew').icon = icon;
    ComSlot.setComSlot(
      view.getChild('com_cost_item').getChild('icon'),
      `${ComSlot.ITEM}:${GameDataConfig.HERO_TALENT_STONE + hero.id}:1`,
      false,
    ).setOnClick(false);
    HeroData.upDataNowUpSiver(hero);
    this.showCountdown(false);
    this.UpdataSilver();
    this.showStones();
    this.drawSites(talentSite);
    this.showTalentSkillInfo();
  }

  /**
   * During the animation a second label counts the silver down site by site. The player has already paid for all of
   * them.
   */
  private showCountdown(on: boolean): void {
    this.view.getChild('com_cost_moneynew').visible = on;
    this.view.getChild('com_cost_money').visible = !on;
  }

  UpdataSilver(): void {
    const { view, hero, next } = this;
    const open = view.findController('IsComplete')!.selectedIndex === State.open;
    const ready = open && this.stones >= next.stones && CharData.silver >= next.silver && hero.lv >= next.level;
    view.getChild('com_cost_money').title = ComFunConfig.frameColorCurrSilver(next.silver);
    view.getChild('btn_UpTalent_ltx').showRedPoint(ready);
    view.getChild('btn_UpTalent_ltx2').showRedPoint(ready);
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

  private drawSites(reached: number): void {
    const skills = talentToObject(this.hero.talentSkill);
    const [first] = skills.keys();
    this.view.getChild('text_prompt').text = TemplateReader.getLanguageById(
      PAGE_TEXT,
      TemplateReader.getLanguageById(GameDataConfig.CHINA_NUM[this.Floor]),
    );
    for (const place of PLACES) {
      const site = SITES_PER_PAGE * this.Floor + place + 1;
      const button = this.view.getChild(`btn_talent${place}`);
      const skill = skills.get(site);
      button.setPage('Show', skill ? 1 : 0);
      button.getChild('ani_active').visible = false;
      const tip = button.getChild('com_skill');
      tip.offAll(explainSkill);
      if (skill) {
        tip.getChild('lod_skill').url = ResConfig.getHeroSkillUrl(skillRow(skill)?.icon ?? '');
        button.getChild('text_skill').text = TemplateReader.getLanguageById(
          site === first ? FIRST_SKILL_TEXT : FURTHER_SKILL_TEXT,
        );
        explainSkill(tip, skill);
      } else button.getChild('text_add').text = this.getAttributesStr(site);
      this.drawSite(place, site <= reached);
    }
  }

  /** Shows whether a site is active, together with the line that leads to it. */
  private drawSite(place: Place, active: boolean): void {
    this.view.getChild(`btn_talent${place}`).setPage('IsActivation', active ? 0 : 1);
    if (place) this.view.getChild(`lod_line${place}`).setPage('c_line', active ? 0 : 1);
  }

  getAttributesStr(site: number): string {
    return Object.entries(talentGains(this.hero)(site))
      .map(([key, value]) => `${TemplateReader.getPropertyToName(key)} +${value}`)
      .join(' ');
  }

  // Animation of new sites

  private showGains(before: number): void {
    const { talentSite } = this.hero;
    this.Floor = Math.floor((talentSite - 1) / SITES_PER_PAGE);
    const from = Math.max(before, SITES_PER_PAGE * this.Floor);
    this.stopMovie = this.host.talentMask.visible = true;
    this.drawSites(from);
    this.showCountdown(true);
    for (let site = from + 1; site <= talentSite; site++)
      timer.once(MS_PER_SITE * (site - from - 1), this, () => this.ChangeSelected(site, before));
    timer.once(MS_PER_SITE * (talentSite - from), this, this.ChangePage);
  }

  private ChangeSelected(site: number, before: number): void {
    const { view } = this;
    const place = ((site - 1) % SITES_PER_PAGE) as Place;
    if (site < HeroData.getMaxTalent()) {
      view.getChild('com_cost_moneynew').title = HeroData.getCostUpTalentResourse(before + 1, site - before, 0);
      view.getChild('com_cost_item').title = HeroData.getCostUpTalentResourse(before + 1, site - before, 1);
    }
    this.drawSite(place, true);
    flash(view.getChild(`btn_talent${place}`).getChild('ani_active'));
    if (talentToObject(this.hero.talentSkill).has(site)) this.showHerpUpdata();
    else HeroData.getAttributeTips(talentGains(this.hero)(site), {}, 0, 0, 1);
  }

  private ChangePage(): void {
    const { talentSite, id } = this.hero;
    this.endAnimation();
    this.showAll();
    if (talentSite % SITES_PER_PAGE) HeroData.getCountiSendUp(talentSite, id);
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
    if (talentToObject(this.hero.talentSkill).has(this.hero.talentSite)) this.showHerpUpdata();
  }

  override onHide(): void {
    super.onHide();
    this.endAnimation();
  }

  // The talent skill

  private showTalentSkillInfo(): void {
    const { view, hero } = this;
    const levels = HeroData.getTalent(hero.talentSkill);
    const row = skillRow(levels[0]);
    if (!row) return;
    const index = HeroData.getRightTalentIDX(hero);
    const stateOf = () => {
      if (index < 0) return 0;
      return index === levels.length - 1 ? 2 : 1;
    };
    view.setPage('c_skill', stateOf());
    view.getChild('text_skillname').text = row.name;
    showTag(view.getChild('com_tips1'), levels[0]);
    view.getChild('com_tips2').title = TemplateReader.getLanguageById(Text.HERO_LEVEL, index + 1);
    const reached = HeroData.getTalentSkillAry(hero.talentSkill, hero.talentSite);
    view.getChild('text_skilldesc').text = reached.length
      ? HeroData.getSkillDescs(reached, hero.id)
      : HeroData.getSkillDesc(levels[0], 1, hero.id);
  }

  private showHerpUpdata(): void {
    const { id, talentSkill, talentSite } = this.hero;
    const skillLv = HeroData.getRightTalentIDX(this.hero);
    GameEventManager.event(GameEventType.HERO_RED_POINT);
    openPanel(PanelManageIdx.COMMON_HERO_TALENTSKILL, {
      ID: id,
      skillLv,
      skillIDs: HeroData.getTalentSkillAry(talentSkill, talentSite),
      preskillIDs: skillLv > 0 ? HeroData.getTalentSkillAry(talentSkill, talentSite - 1) : [],
    });
  }

  // Activating sites

  /** Activates one site. */
  UpTalent(): void {
    this.activateSites(0);
    guideDone();
  }

  /** Activates sites up to the end of the page, as far as the player can pay for them. */
  UpTalentS(): void {
    this.activateSites(1);
  }

  private activateSites(mode: number): void {
    const { hero, next, stones } = this;
    if (this.view.findController('IsComplete')!.selectedIndex !== State.open) {
      if (hero.lv < next.level) prompt(Text.HERO_LEVEL_TOO_LOW);
      return;
    }
    HeroData.inst.talentUpType = mode;
    if (stones < next.stones) HeroData.getSoulFrom(hero, next.stones);
    else if (CharData.silver < next.silver) HeroData.getMoneyFrom(next.silver);
    else {
      HeroData.upDataNowUpSiver(hero);
      HeroLogic.sendActivateHeroTalent(hero.uid, mode);
    }
  }
}

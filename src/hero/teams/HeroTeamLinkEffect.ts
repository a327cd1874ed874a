import { GameLocalStorage } from '../../core/GameLocalStorage';
import { guideDone } from '../../core/guide';
import { ManageBasis } from '../../core/ManageBasis';
import { SysGameConfig } from '../../core/SysGameConfig';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { showHero, type Slot } from './linkedHeroes';
import type { HeroTeamLinkEffectParam } from './HeroTeamLinkEffectParam';
import { byHero, type HeroLinks, type Link } from './linkGroups';

type Item = UiOf<'HeroTeam/com_skill_tips.lst_skilltips_item'>;

/** Key in the local storage. "1" means that the player wants only a short text about new links, not this window. */
export const BRIEF_TIPS = 'heroteamtips';
const MS_BETWEEN_HEROES = 250;
const MS_AFTER_LAST_HERO = 1500;
const EFFECT_DELAY_MS = 1000;
/** Number of entries that are visible without scrolling. */
const VISIBLE_ENTRIES = 3;

enum Buttons {
  HIDDEN,
  SHOWN,
}

const logTutorialStep = (text: string) =>
  SysGameConfig.GUIDE_ONGOING && ManageBasis.PlayerLogic?.sendPlayerLogPanel(text);

/** Shows the new links of a team (skills that trigger skills of other heroes), one hero after another. */
export class HeroTeamLinkEffect extends QF_Window<'HeroTeam/com_skill_tips'> {
  private groups: HeroLinks[] = [];
  private shownIndex = -1;

  constructor() {
    super('HeroTeam/com_skill_tips');
    this.view.getChild('lst_skilltips').setRenderer(this, this.drawHero);
    this.view.getChild('btn_choose').onClick(this, this.storeBriefTips);
    this.view.getChild('btn_none').onClick(this, () => {
      guideDone();
      this.closeInterface();
    });
  }

  /** Lists the heroes whose skills now trigger skills of others in the team (links). They appear one after another. */
  override onDisplay(record: HeroTeamLinkEffectParam): boolean {
    super.onDisplay(record);
    this.groups = groupNewLinks(record.aryHero);
    this.shownIndex = -1;
    this.view.getChild('btn_choose').selected = GameLocalStorage.getItem(BRIEF_TIPS) === '1';
    this.view.setPage('c_style', Buttons.HIDDEN);
    const list = this.view.getChild('lst_skilltips');
    list.numItems = this.groups.length;
    // Entries slide in from outside the list, so the list must not hide what lies outside its area.
    list.clipped = false;
    timer.frameOnce(1, this, this.showNextHero);
    logTutorialStep('sd-打开连携界面');
    return true;
  }

  override onHide(): void {
    super.onHide();
    logTutorialStep('sd-关闭连携界面');
  }

  /** Shows a hero with his number of links and the heroes whose skills his own skills trigger. */
  private drawHero(index: number, item: Item): void {
    const { hero, partners, links } = this.groups[index];
    // The heroes slide in one after another.
    const hasSlidIn = index <= this.shownIndex;
    item.visible = hasSlidIn;
    item.setPage('c_country', hero.country);
    item.getChild('text_dec').text = String(links);
    item.getChild('ani_effect').visible = item.getChild('ani_effect').playing = false;
    showHero(item.getChild('com_hero1'), hero);
    const partnerList = item.getChild('com_hero2').getChild('lst_hero');
    partnerList.itemRenderer = (partner: number, slot: Slot) => showHero(slot, partners[partner]);
    partnerList.numItems = partners.length;
  }

  /** Lets the next hero slide in. After the last one, the buttons appear. */
  private showNextHero(): void {
    const index = ++this.shownIndex;
    const item = this.view.getChild('lst_skilltips').rowAt(index) as Item | null;
    if (index >= this.groups.length || !item) {
      this.showButtons();
      return;
    }
    item.visible = true;
    item.playTransition('ani_in');
    // `false` keeps the timer of the previous hero.
    timer.once(EFFECT_DELAY_MS, this, this.playEffect, [item, index], false);
    const isLast = index === this.groups.length - 1;
    timer.once(isLast ? MS_AFTER_LAST_HERO : MS_BETWEEN_HEROES, this, this.showNextHero);
  }

  private showButtons(): void {
    const list = this.view.getChild('lst_skilltips');
    list.clipped = true;
    for (let i = 0; i < this.groups.length; i++) (list.rowAt(i) as Item | null)?.playTransition('ani_2');
    this.view.playTransition('ani_2');
    this.view.setPage('c_style', Buttons.SHOWN);
  }

  /** Plays an effect over the entry that has just slid in, and scrolls to it. */
  private playEffect(item: Item, index: number): void {
    const effect = item.getChild('ani_effect');
    effect.timeScale = 0.5;
    effect.playOnce();
    if (index > VISIBLE_ENTRIES) this.view.getChild('lst_skilltips').scrollToView(index, true);
  }

  private storeBriefTips(): void {
    const choice = this.view.getChild('btn_choose').selected ? '1' : '2';
    GameLocalStorage.setItem(BRIEF_TIPS, choice);
    CharData.HeroTeamTips = choice;
    guideDone();
    logTutorialStep('sd-连携界面-开启简要提示');
  }
}

/** The heroes who have links, by id, each with the heroes whose skills his own skills trigger. */
function groupNewLinks(links: readonly Link[]): HeroLinks[] {
  const groups = byHero(links).sort((a, b) => a.hero.id - b.hero.id);
  for (const group of groups) {
    // Two links can lead to the same hero: show him only once.
    const partnersById = new Map(group.partners.map((partner) => [partner.id, partner]));
    group.partners = [...partnersById.values()].sort((a, b) => a.id - b.id);
  }
  return groups;
}

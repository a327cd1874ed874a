import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { HeroTeamLinkEffectParam } from './HeroTeamLinkEffectParam';
import { drawDiagram } from './linkDiagram';
import { showHero, showSkill } from './linkedHeroes';
import { bySkill, isActive, type Link } from './linkGroups';

const HELP_TEXT = 9900210;
const TRAINING_TEXT = 201003;

enum Tab {
  DIAGRAMS,
  LIST,
}

/**
 * Shows the links between the heroes of a team. In a link, the skill of one hero triggers a skill of another one. The
 * first tab has a diagram for each skill that triggers others (`drawGroup`), the second one a list of all links
 * (`drawLink`).
 */
export class HeroLink extends QF_Window<'HeroTeam/com_herolink'> {
  private links: readonly Link[] = [];
  private groups: Link[][] = [];
  /**
   * Portraits and connecting lines that were added to the diagrams and must be removed before the diagrams are drawn
   * again.
   */
  private drawn: UiComponent[] = [];

  constructor() {
    super('HeroTeam/com_herolink');
    const list = this.view.getChild('lst_item');
    list.setVirtual();
    list.setRenderer(this, this.drawLink);
    this.view.getChild('lst_hero').setRenderer(this, this.drawGroup);
    this.view.getChild('btn_see').onClick(this, () => openPanel(PanelManageIdx.HERO_TEAM_LINE_UP));
    this.view.getChild('btn_help').onClick(this, this.help);
  }

  override onDisplay(record: HeroTeamLinkEffectParam): boolean {
    super.onDisplay(record);
    this.view.setPage('c_tab', Tab.DIAGRAMS);
    this.show(record.aryHero);
    return true;
  }

  /**
   * Shows the links of a team: skills that trigger skills of other heroes. Also called when the team changes while the
   * window is open.
   */
  show(links: readonly Link[]): void {
    this.links = links;
    this.groups = bySkill(this.links);
    const hasNoLinks = !this.links.length;
    this.view.setPage('c_assist', hasNoLinks);
    this.view.getChild('lst_item').numItems = this.links.length;
    // `drawGroup` adds new portraits and lines to the diagrams.
    for (const part of this.drawn.splice(0)) part.dispose();
    const diagrams = this.view.getChild('lst_hero');
    diagrams.numItems = this.groups.length;
  }

  private help(): void {
    const pageToLearnSkills = TemplateReader.getLanguageById(CharData.isTV() ? TRAINING_TEXT : Text.STARS);
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      str: TemplateReader.getLanguageById(HELP_TEXT, pageToLearnSkills),
      button: this.view.getChild('btn_help'),
    });
  }

  private drawGroup(index: number, item: UiOf<'HeroTeam/com_herolink.lst_hero_item'>): void {
    this.drawn.push(...drawDiagram(this.groups[index], item));
  }

  /** Shows one link in the list: a hero and his skill, and the hero whose skill it triggers. */
  private drawLink(index: number, item: UiOf<'HeroTeam/com_herolink.lst_item_item'>): void {
    const link = this.links[index];
    const { heroA: hero, heroB: partner } = link;
    item.setPage('c_tab', hero.country - 1);
    item.setPage('c_bg', isActive(link));
    item.getChild('text_heroname').text = hero.name;
    item.getChild('text_heroname2').text = partner.name;
    showHero(item.getChild('btn_hero'), hero);
    showHero(item.getChild('btn_hero2'), partner);
    showSkill(item.getChild('btn_skill'), hero, link.skA.id, link.slvA);
    showSkill(item.getChild('btn_skill2'), partner, link.skB.id, link.slvB);
  }
}

import { countryName } from '../../core/countries';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { HeroData } from '../heroes/HeroData';
import type { HeroTeamLinkEffectParam } from './HeroTeamLinkEffectParam';
import { bySkill, isActive, type Link, type LinkedHero } from './linkGroups';

/**
 * Angles at which one to five heroes are drawn around the hero whose skill triggers theirs, in degrees clockwise from
 * the top.
 */
const ANGLES: Record<number, readonly number[]> = {
  1: [180],
  2: [120, 240],
  3: [0, 120, 240],
  4: [45, 135, 225, 315],
  5: [0, 72, 144, 216, 288],
};
const RADIUS = 155;
const PARTNER_SCALE = 0.6;
const TEXT_SIZE = 20;
const LINES_CHILD_INDEX = 2;
const TO_UNLOCK_TEXT = 105345;
const HELP_TEXT = 9900210;

/** Shows the links between the heroes of a team: a diagram for each skill that triggers others, and a list. */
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
    this.view.setPage('c_tab', 0);
    this.show(record.aryHero);
    return true;
  }

  /** Also called when the team changes while the window is open. */
  show(links: readonly Link[]): void {
    this.links = links;
    this.groups = bySkill(this.links);
    this.view.setPage('c_assist', this.links.length ? 0 : 1);
    this.view.getChild('lst_item').numItems = this.links.length;
    for (const part of this.drawn.splice(0)) part.dispose();
    const diagrams = this.view.getChild('lst_hero');
    diagrams.numItems = this.groups.length;
  }

  private help(): void {
    const where = TemplateReader.getLanguageById(CharData.isTV() ? 201003 : Text.STARS);
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      str: TemplateReader.getLanguageById(HELP_TEXT, where),
      button: this.view.getChild('btn_help'),
    });
  }

  private drawGroup(index: number, item: UiOf<'HeroTeam/com_herolink.lst_hero_item'>): void {
    const group = this.groups[index];
    const [{ heroA, skA, slvA }] = group;
    item.getChild('text_tab').text = TemplateReader.getLanguageById(countryName(heroA.country));
    item.setPage('c_tab', heroA.country - 1);
    const centre = item.getChild('btn_hero');
    showHero(centre, heroA, slvA ? '' : howToLearn(heroA, skA.id));
    const middle = { x: centre.x + centre.width / 2, y: centre.y + centre.height / 2 };
    group.forEach((link, i) => {
      const angle = ANGLES[group.length]?.[i] ?? (360 / group.length) * i;
      const line = UiPackage.createComponent('HeroTeam/btn_line')!;
      line.setPivot(0.5, 1, true);
      line.setXY(middle.x, middle.y);
      line.rotation = angle;
      line.setPage('c_tab', isActive(link) ? 0 : 1);
      item.addChildAt(line, LINES_CHILD_INDEX);

      const head = UiPackage.create('Common', 'ComSlot_ItemName') as Slot;
      head.setPivot(0.5, 0.5, true);
      head.setScale(PARTNER_SCALE, PARTNER_SCALE);
      head.getChild('text_name').fontSize = TEXT_SIZE / PARTNER_SCALE;
      const radians = (angle * Math.PI) / 180;
      head.setXY(middle.x + RADIUS * Math.sin(radians), middle.y - RADIUS * Math.cos(radians));
      showHero(head, link.heroB, link.slvB ? '' : howToLearn(link.heroB, link.skB.id));
      item.addChild(head);
      this.drawn.push(line, head);
    });
  }

  private drawLink(index: number, item: UiOf<'HeroTeam/com_herolink.lst_item_item'>): void {
    const link = this.links[index];
    item.setPage('c_tab', link.heroA.country - 1);
    item.setPage('c_bg', isActive(link));
    item.getChild('text_heroname').text = link.heroA.name;
    item.getChild('text_heroname2').text = link.heroB.name;
    showHero(item.getChild('btn_hero'), link.heroA);
    showHero(item.getChild('btn_hero2'), link.heroB);
    showSkill(item.getChild('btn_skill'), link.heroA, link.skA.id, link.slvA);
    showSkill(item.getChild('btn_skill2'), link.heroB, link.skB.id, link.slvB);
  }
}

export type Slot = UiOf<'Common/Com_Slot_Default'>;

export function showHero(slot: Slot, hero: LinkedHero, note = ''): void {
  const filled = ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${hero.id}:1`, false, 0, hero.potential);
  filled.setName(note).setShowName(!!note);
  slot.getChild('text_name').color = GameDataConfig.RGB_C_CREAM;
  slot.setPage('c_name', 0);
}

/** Text over a skill that the hero has not learned. */
function maskOf(hero: LinkedHero, skill: number): string {
  return HeroData.getSkillMask(hero.FSkId.indexOf(skill), hero.id, 0);
}

function howToLearn(hero: LinkedHero, skill: number): string {
  return maskOf(hero, skill) + TemplateReader.getLanguageById(TO_UNLOCK_TEXT);
}

function showSkill(slot: Slot, hero: LinkedHero, skill: number, level: number): void {
  ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_SKILL}:${skill}:${level}`, true);
  slot.setPage('c_skilltips', 0);
  slot.setPage('c_active', level > 0 ? 0 : 2);
  slot.getChild('txt_mask').text = level < 1 ? maskOf(hero, skill) : '';
}

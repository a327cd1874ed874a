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
const TRAINING_TEXT = 201003;

enum Tab {
  DIAGRAMS,
  LIST,
}
enum LineColour {
  GREEN,
  GREY,
}
enum NameLabel {
  SHOWN,
  HIDDEN,
}
enum SkillLook {
  LEARNED = 0,
  LOCKED = 2,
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

  /** Shows the links of a team. Also called when the team changes while the window is open. */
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

  /** Draws the diagram of one skill: its hero in the centre, around him the heroes whose skills it triggers. */
  private drawGroup(index: number, item: UiOf<'HeroTeam/com_herolink.lst_hero_item'>): void {
    const links = this.groups[index];
    const [{ heroA: hero, skA: skill, slvA: skillLevel }] = links;
    item.getChild('text_tab').text = TemplateReader.getLanguageById(countryName(hero.country));
    item.setPage('c_tab', hero.country - 1);
    const slot = item.getChild('btn_hero');
    showHero(slot, hero, skillLevel ? '' : howToLearn(hero, skill.id));
    const centre = { x: slot.x + slot.width / 2, y: slot.y + slot.height / 2 };
    links.forEach((link, i) => {
      const angle = ANGLES[links.length]?.[i] ?? (360 / links.length) * i;
      const line = createLine(link, centre, angle);
      const partner = createPartner(link, centre, angle);
      item.addChildAt(line, LINES_CHILD_INDEX);
      item.addChild(partner);
      this.drawn.push(line, partner);
    });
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

export type Slot = UiOf<'Common/Com_Slot_Default'>;
type Point = Record<'x' | 'y', number>;

/** Line from the centre of a diagram to the hero of a link. `angle`: see `ANGLES`. */
function createLine(link: Link, centre: Point, angle: number): UiComponent {
  const line = UiPackage.createComponent('HeroTeam/btn_line')!;
  line.setPivot(0.5, 1, true);
  line.setXY(centre.x, centre.y);
  line.rotation = angle;
  line.setPage('c_tab', isActive(link) ? LineColour.GREEN : LineColour.GREY);
  return line;
}

/** Portrait of the hero whose skill the link triggers, at the end of its line. */
function createPartner({ heroB: hero, skB: skill, slvB: skillLevel }: Link, centre: Point, angle: number): Slot {
  const portrait = UiPackage.create('Common', 'ComSlot_ItemName') as Slot;
  portrait.setPivot(0.5, 0.5, true);
  portrait.setScale(PARTNER_SCALE, PARTNER_SCALE);
  portrait.getChild('text_name').fontSize = TEXT_SIZE / PARTNER_SCALE;
  const radians = (angle * Math.PI) / 180;
  portrait.setXY(centre.x + RADIUS * Math.sin(radians), centre.y - RADIUS * Math.cos(radians));
  showHero(portrait, hero, skillLevel ? '' : howToLearn(hero, skill.id));
  return portrait;
}

/** Shows a hero's portrait, with a text below it instead of his name. */
export function showHero(slot: Slot, hero: LinkedHero, note = ''): void {
  const filled = ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${hero.id}:1`, false, 0, hero.potential);
  filled.setName(note).setShowName(!!note);
  slot.getChild('text_name').color = GameDataConfig.RGB_C_CREAM;
  slot.setPage('c_name', NameLabel.SHOWN);
}

/** Text over a skill that the hero has not learned. */
function maskOf(hero: LinkedHero, skill: number): string {
  return HeroData.getSkillMask(hero.FSkId.indexOf(skill), hero.id, 0);
}

/** Says what the player must do for the hero to learn the skill. */
function howToLearn(hero: LinkedHero, skill: number): string {
  return maskOf(hero, skill) + TemplateReader.getLanguageById(TO_UNLOCK_TEXT);
}

function showSkill(slot: Slot, hero: LinkedHero, skill: number, level: number): void {
  ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_SKILL}:${skill}:${level}`, true);
  const isLearned = level > 0;
  slot.setPage('c_skilltips', false);
  slot.setPage('c_active', isLearned ? SkillLook.LEARNED : SkillLook.LOCKED);
  slot.getChild('txt_mask').text = isLearned ? '' : maskOf(hero, skill);
}

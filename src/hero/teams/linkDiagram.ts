import { countryName } from '../../core/countries';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import { howToLearn, showHero, type Slot } from './linkedHeroes';
import { isActive, type Link } from './linkGroups';

// The diagram of one skill: its hero in the centre, and around him the heroes whose skills it triggers.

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

enum LineColour {
  GREEN,
  GREY,
}

type Point = Record<'x' | 'y', number>;

/**
 * Draws a diagram of the heroes whose skills are triggered by one skill. `links` are those of this skill. Returns the
 * portraits and lines that were added to `item`.
 */
export function drawDiagram(links: readonly Link[], item: UiOf<'HeroTeam/com_herolink.lst_hero_item'>): UiComponent[] {
  const [{ heroA: hero, skA: skill, slvA: skillLevel }] = links;
  item.getChild('text_tab').text = TemplateReader.getLanguageById(countryName(hero.country));
  item.setPage('c_tab', hero.country - 1);
  const slot = item.getChild('btn_hero');
  showHero(slot, hero, skillLevel ? '' : howToLearn(hero, skill.id));

  const centre = { x: slot.x + slot.width / 2, y: slot.y + slot.height / 2 };
  return links.flatMap((link, i) => {
    // In degrees, clockwise from the top.
    const angle = ANGLES[links.length]?.[i] ?? (360 / links.length) * i;
    const line = createLine(link, centre, angle);
    const partner = createPartner(link, centre, angle);
    item.addChildAt(line, LINES_CHILD_INDEX);
    item.addChild(partner);
    return [line, partner];
  });
}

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

import { splitList } from '../../../core/splitList';
import { TemplateReader, type RowOf } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import type { UiList } from '../../../engine/ui/UiList';
import { Page } from '../../../ui/framework/Page';
import { HeroData } from '../../heroes/HeroData';
import { fitTo } from '../detail/fitTo';
import { type AttributeLine, attributeLines, showAttributes } from '../shared/attributeLines';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { LevelBadge } from '../shared/skillCell';
import type { Messages } from '../../../generated/proto/messages';

// Sections of a window about another player's hero or troops. Each section is a page that lists what strengthens the
// unit. `show` draws a section, and returns false if there is nothing to show. `DetailList` puts the sections into the
// window.

/** What the details describe. Tactics have the same values in the column `type`. */
export enum UnitKind {
  HERO = 1,
  TROOPS,
}

/** A section that only lists bonuses. */
export class HeroDetailAddProp extends Page<'Hero3/com_info_list'> {
  constructor() {
    super('Hero3/com_info_list');
  }

  show(texts: readonly unknown[]): boolean {
    const lines = attributeLines(texts);
    showLastList(this, this.view.getChild('list_text'), lines);
    return lines.length > 0;
  }
}

/** The skills of a legion and their bonuses. */
export class HeroDetailLegion extends Page<'Hero3/com_teach'> {
  constructor() {
    super('Hero3/com_teach');
  }

  /** Lists what each skill of another player's legion gives him. `levels` has the levels by the id of the skill. */
  show(levels: Readonly<Record<number, number>>): boolean {
    const lines = Object.entries(levels).flatMap(([id, level]) => {
      const [bonus] = attributeLines([TemplateReader.getLegionLevelById(id, level)?.prop]);
      const skill = TemplateReader.getTemplateById(TemplateReader.FACTION_SKILL, id);
      // Skills that only help in battles have no attribute. Their level is shown instead.
      const value = bonus?.value ?? TemplateReader.getLanguageById(Text.LEVEL_WORD) + String(level);
      return skill ? [{ title: skill.name, value }] : [];
    });
    showLastList(this, this.view.getChild('list_text2'), lines);
    return lines.length > 0;
  }
}

/** The attributes that the game feature "teaching" raises, in the order in which they are listed. */
const PropertySortMap = ['atk', 'def', 'maxhp', 'crit', 'critdmg', 'decrit', 'hit', 'dodge', 'spd', 'atkspd'];

/**
 * Attributes such as critical damage are always percentages. If the server has sent a fixed value for one of them, adds
 * this value to the share.
 */
function asShare(entry: string): string {
  const [name, share, flat, kind] = entry.split('_');
  return HeroData.newPropByPercent[name] ? [name, Number(share) + Number(flat), 0, kind].join('_') : entry;
}

/** Section with the attributes that another player has gained by the game feature "teaching". */
export class HeroDetailTeach extends Page<'Hero3/com_teach'> {
  constructor() {
    super('Hero3/com_teach');
  }

  /**
   * Lists the attributes in the order of `PropertySortMap`, then all others. `text` has the form "name_share_value,…".
   */
  show(text: string): boolean {
    // Attributes such as critical damage are always shown as percentages.
    const attributes = splitList(text).map(asShare);
    const nameOf = (attribute: string) => attribute.split('_')[0];
    const sorted = PropertySortMap.map((name) => attributes.filter((attribute) => nameOf(attribute) === name));
    const others = attributes.filter((attribute) => !PropertySortMap.includes(nameOf(attribute)));
    const lines = [...sorted, others].flatMap((group) => attributeLines(group));
    showLastList(this, this.view.getChild('list_text2'), lines);
    return lines.length > 0;
  }
}

/** Pages of the controller `c_state`: the slot for a phantom card. */
enum PhantomSlot {
  EMPTY,
  WORN,
  LOCKED = 3,
}

/** The phantom cards that a hero or troop type wears. They change its appearance and attributes. */
export class HeroDetailPhantom extends Page<'Hero3/com_phantom'> {
  constructor() {
    super('Hero3/com_phantom');
  }

  /**
   * Shows the slots with their phantom cards (which change a hero's appearance), and the attributes that the cards
   * give. `text` has the form "slot,open,card,skin;…", with one entry for each slot.
   */
  show(text: string): boolean {
    const slots = splitList(text, ';').map((slot) => {
      const [, open, card, skin] = slot.split(',');
      return { isOpen: open === 'true', hasCard: Number(card) > 0, skin };
    });
    const list = this.view.getChild('list_item');
    list.itemRenderer = (index: number, item: UiOf<'Hero3/com_phantom.list_item_item'>) => {
      const { isOpen, hasCard, skin } = slots[index];
      const emptySlot = isOpen ? PhantomSlot.EMPTY : PhantomSlot.LOCKED;
      item.setPage('c_state', hasCard ? PhantomSlot.WORN : emptySlot);
      if (hasCard) ComSlot.setComSlot(item.getChild('btn_Phantom'), `${ComSlot.PHANTOM_SKIN}:${skin}:1`);
    };
    list.numItems = slots.length;
    const attributes = slots.map(({ skin }) => TemplateReader.getTemplateById(TemplateReader.HERO_SkIN, skin)?.prop);
    // The section ends below this list.
    showLastList(this, this.view.getChild('list_prop'), attributeLines(attributes));
    return true;
  }
}

/** Distance between the skills of a military rank and its attributes. */
const GAP_BELOW_SKILLS = 10;

/** Section with the military rank of another player, and the skills that this rank and all lower ranks give. */
export class HeroDetailMilitaryRank extends Page<'Hero3/com_rank'> {
  constructor() {
    super('Hero3/com_rank');
  }

  /** Shows the skills of the ranks up to `rankId`, and the attributes of this rank. */
  show(rankId: number): boolean {
    const rank = TemplateReader.getTemplateById(TemplateReader.MILITARY, rankId);
    const ranksWithSkill = TemplateReader.getTemplateArray(TemplateReader.MILITARY).filter(
      ({ id, skill }) => skill && id <= rankId,
    );
    const skills = this.view.getChild('list_skill1');
    skills.itemRenderer = (index: number, slot: UiOf<'Common/skill_slot'>) => {
      const { skill, skilllv } = ranksWithSkill[index];
      ComSlot.createEx(slot, {
        type: GameDataConfig.COST_TYPE_SKILL,
        itemID: skill,
        itemValue: skilllv,
        isClick: true,
      });
      slot.setPage('c_lv', LevelBadge.HIDDEN);
    };
    skills.numItems = ranksWithSkill.length;
    const attributeList = this.view.getChild('list_text');
    attributeList.y = ranksWithSkill.length ? skills.y + skills.height + GAP_BELOW_SKILLS : skills.y;
    // The section ends below this list.
    showLastList(this, attributeList, attributeLines([rank?.prop]));
    return true;
  }
}

/** Number of posts at court. Each gives a power that has its own level. */
const POSTS = 5;
const ALPHA_WITHOUT_POWER = 0.35;
type PowerCell = UiOf<'Hero3/com_minister.list_minister_item'>;
type PowerRow = RowOf<typeof TemplateReader.MINISTERPOWER>;

/** Section with another player's levels in the powers of the posts at court, and the attributes that they give. */
export class HeroDetailMinisterPower extends Page<'Hero3/com_minister'> {
  constructor() {
    super('Hero3/com_minister');
  }

  /**
   * Shows the player's powers, the best one first, and the attributes `prop` that they give together. `minister` has
   * the row ids of the reached levels.
   */
  show({ minister, prop }: Messages['ProtoHero.OtherMinisterPower']): boolean {
    const powers = Object.values(minister)
      .flatMap((id) => TemplateReader.getTemplateById(TemplateReader.MINISTERPOWER, id) ?? [])
      .sort((a, b) => b.grade - a.grade || b.star - a.star || a.item - b.item);
    const highestGrade = TemplateReader.getTemplateArray(TemplateReader.MINISTERPOWER).at(-1)?.grade;
    const list = this.view.getChild('list_minister');
    list.itemRenderer = (index: number, cell: PowerCell) => {
      const power = powers.at(index);
      // The highest grade has only one level, so stars would say nothing.
      const hasStars = power?.grade !== highestGrade;
      drawPower(cell, power, hasStars);
    };
    list.numItems = POSTS;
    showLastList(this, this.view.getChild('list_text2'), attributeLines(prop));
    return powers.length > 0 || prop.length > 0;
  }
}

/** Shows the power of a post at court; a pale cell if `power` is undefined. */
function drawPower(cell: PowerCell, power: PowerRow | undefined, hasStars: boolean): void {
  const { item: post = 1, name = '', star = 0 } = power ?? {};
  cell.setPage('c_type', post - 1);
  cell.alpha = power ? 1 : ALPHA_WITHOUT_POWER;
  cell.getChild('text_name').text = name;
  cell.getChild('com_star').visible = hasStars;
  cell.getChild('com_star').setPage('c_star', star);
}

/** Height of the note that a section shows if it has no lines. */
const NOTE_HEIGHT = 36;

/** Shows attributes in the last list of a section, or a note if there are none. */
export function showLastList(page: Page, list: UiList, lines: readonly AttributeLine[]): void {
  const isEmpty = lines.length === 0;
  page.m_comBase.setPage('c_info', isEmpty);
  showAttributes(list, lines);
  if (isEmpty) list.height = NOTE_HEIGHT;
  else list.resizeToFit();
  fitTo(page, list);
}

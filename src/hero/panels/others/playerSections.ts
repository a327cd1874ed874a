import { splitList, splitPlaces } from '../../../core/splitList';
import { TemplateReader } from '../../../core/TemplateReader';
import { CharData } from '../../../player/CharData';
import type { Page } from '../../../ui/framework/Page';
import type { PlayerDetails } from './playerDetails';
import { HeroDetailMusic } from './drumSection';
import { stonesOf, type UnitTraits } from './equipmentBonuses';
import { HeroDtailsEquip } from './equipmentSection';
import {
  HeroDetailAddProp,
  HeroDetailLegion,
  HeroDetailMilitaryRank,
  HeroDetailMinisterPower,
  HeroDetailPhantom,
  HeroDetailTeach,
  UnitKind,
} from './sections';
import { HeroDtailsTactical } from './tacticsSection';
import { HeroDetailsTempleArtifact } from './artifactSection';
import { HeroDtailsGodBeast } from './beastSection';
import { withTerritory } from '../../../home/rules';

/** A section of a window about another player's hero or troops. */
export interface Section {
  page: Page;
  /**
   * Number of the section's entry in the setting, from 1. The entry has the title of the section and the id of the game
   * feature that unlocks it. Undefined if the section has no title and is always shown.
   */
  entry?: number;
  /** Values that are inserted into the title. */
  values?: unknown[];
  /** Draws the section. Returns false if there is nothing to show. */
  fill(): boolean;
}

/** Numbers of the sections' entries in the setting. The texts that the server sends for the sections have them too. */
export enum Entry {
  BASICS = 2,
  TRAINING,
  RESEARCH,
  BOOK,
  PROSPERITY,
  EQUIPMENT,
  BEAST,
  ARTIFACTS,
  LEGION,
  MINISTERS,
  TEACHING,
  TACTICS,
  DRUM,
  RANK,
  SUPPORT,
}

/** The hero or troop type whose details are shown. */
export interface DetailedUnit {
  kind: UnitKind;
  /** The phantom cards that it wears, as "slot,open,card,skin;…". */
  phantoms: string;
  traits: UnitTraits;
}

/**
 * The sections about everything of a player that strengthens his heroes and troops, such as his technologies, equipment
 * and god beasts. `sectionsOf` makes them from the data that the server sends about the player. `DetailList` then draws
 * those that the player has unlocked.
 */
export class PlayerSections {
  private readonly basics = new HeroDetailAddProp();
  private readonly training = new HeroDetailAddProp();
  private readonly support = new HeroDetailAddProp();
  private readonly research = new HeroDetailAddProp();
  private readonly book = new HeroDetailAddProp();
  private readonly prosperity = new HeroDetailAddProp();
  private readonly beast = new HeroDtailsGodBeast();
  private readonly artifacts = new HeroDetailsTempleArtifact();
  private readonly legion = new HeroDetailLegion();
  private readonly ministers = new HeroDetailMinisterPower();
  private readonly teaching = new HeroDetailTeach();
  private readonly tactics = new HeroDtailsTactical();
  private readonly drum = new HeroDetailMusic();
  private readonly equipment = new HeroDtailsEquip();
  private readonly rank = new HeroDetailMilitaryRank();
  private readonly phantoms = new HeroDetailPhantom();

  /**
   * `lastEntry` is the number of the setting's last entry. `onResized` is called when the equipment section has changed
   * its height.
   */
  constructor(
    private readonly lastEntry: number,
    onResized: () => void,
  ) {
    this.equipment.onResized = onResized;
  }

  /** All sections for a hero or troop type of the player, in the order in which they are shown. */
  sectionsOf(player: PlayerDetails, unit: DetailedUnit): Section[] {
    return [
      ...this.bonusSections(player.detailData, unit.kind),
      ...this.possessionSections(player, unit.traits),
      ...this.skillSections(player, unit.kind),
      ...this.unitSections(player.detailData, unit),
    ];
  }

  /**
   * Sections that only list attributes. `texts` has the attributes of each section, by its number in `Entry`.
   * `sectionOf` gets this number, the section's page, the function that fills the page, and values for gaps in the
   * title.
   */
  private bonusSections(texts: PlayerDetails['detailData'], kind: UnitKind): Section[] {
    const { basics, research, book, prosperity } = this;
    const basicSection = sectionOf(Entry.BASICS, basics, () => basics.show([texts[Entry.BASICS]]));
    // The title contains the level of the prosperity.
    const { level, props } = prosperityBonuses(texts[Entry.PROSPERITY] ?? '');
    return [
      ...(kind === UnitKind.HERO ? [basicSection] : []),
      ...this.trainingSections(texts[Entry.TRAINING]),
      sectionOf(Entry.RESEARCH, research, () => research.show([texts[Entry.RESEARCH]])),
      sectionOf(Entry.BOOK, book, () => book.show(splitList(texts[Entry.BOOK]).map(bookBonus))),
      sectionOf(Entry.PROSPERITY, prosperity, () => prosperity.show(props), [level]),
    ];
  }

  /**
   * The section with the attributes of the player's training, which only some editions of the game have. `text` has the
   * form "attributes|level"; the level is inserted into the title.
   */
  private trainingSections(text: string | undefined): Section[] {
    const [attributes, level] = splitPlaces(text, '|');
    if (!CharData.isTV() || !attributes) return [];
    const { training } = this;
    return [sectionOf(Entry.TRAINING, training, () => training.show([attributes]), splitList(level))];
  }

  /**
   * Sections with the player's equipment, god beasts and artifacts. The function that fills a section returns false if
   * there is nothing to show.
   */
  private possessionSections(player: PlayerDetails, traits: UnitTraits): Section[] {
    const { equipment, beast, artifacts } = this;
    const { equipInfo, mountInfo, templeInfo, playerlv } = player;
    const usedSuits = equipInfo.filter((suit) => Object.keys(suit.equips).length || stonesOf(suit).length);
    return [
      sectionOf(Entry.EQUIPMENT, equipment, () => usedSuits.length > 0 && equipment.show(usedSuits, traits)),
      sectionOf(Entry.BEAST, beast, () => !!mountInfo && beast.show(mountInfo)),
      sectionOf(Entry.ARTIFACTS, artifacts, () => !!templeInfo && artifacts.show(templeInfo, playerlv)),
    ];
  }

  /**
   * Sections with what the player has reached in his legion, at court, in tactics, with the war drum and as an officer.
   * Each `show` returns false if there is nothing to show.
   */
  private skillSections(player: PlayerDetails, kind: UnitKind): Section[] {
    const { legion, ministers, teaching, tactics, drum, rank } = this;
    const { detailData: texts, skillInfo, ministerPower, tacticalInfo } = player;
    const taught = texts[Entry.TEACHING];
    const drumLevel = texts[Entry.DRUM] ?? '0';
    const rankRow = TemplateReader.getTemplateById(TemplateReader.MILITARY, texts[Entry.RANK]);
    return [
      sectionOf(Entry.LEGION, legion, () => !!skillInfo && legion.show(skillInfo.skillLv)),
      sectionOf(Entry.MINISTERS, ministers, () => !!ministerPower && ministers.show(ministerPower)),
      sectionOf(Entry.TEACHING, teaching, () => !!taught && teaching.show(taught)),
      sectionOf(Entry.TACTICS, tactics, () => tactics.show(tacticalInfo, kind)),
      sectionOf(Entry.DRUM, drum, () => drum.show(drumLevel)),
      // The title contains the name of the rank.
      sectionOf(Entry.RANK, rank, () => !!rankRow && rank.show(rankRow.id), [rankRow?.name]),
    ];
  }

  /** Sections with the supports (upgrades) of a troop type, and with the phantom cards that the unit wears. */
  private unitSections(texts: PlayerDetails['detailData'], { kind, phantoms }: DetailedUnit): Section[] {
    // Entries are counted from 1. The last one has the title of the phantom cards.
    const phantomEntry = this.lastEntry;
    const phantomSection = sectionOf(phantomEntry, this.phantoms, () => !!phantoms && this.phantoms.show(phantoms));
    if (kind === UnitKind.HERO) return [phantomSection];
    // "star:attribute,…". All entries have the same star, which the title shows.
    const supports = splitList(texts[Entry.SUPPORT]).map((entry) => entry.split(':'));
    const attributes = supports.map(([, attribute]) => attribute);
    const [titleValues] = supports;
    const supportSection = sectionOf(Entry.SUPPORT, this.support, () => this.support.show(attributes), titleValues);
    return [supportSection, phantomSection];
  }
}

/** A section whose title is entry `entry` of the setting, with `values` inserted into the title. */
function sectionOf(entry: number, page: Page, fill: () => boolean, values?: unknown[]): Section {
  return { entry, page, fill, values };
}

// The server sends some bonuses of other players in forms of their own. These functions convert them to the form of all
// other bonuses: "name_share_value_type".

/** Type of attributes that help all heroes and troops. */
const ALL_UNITS = '530001000';

/** Converts a bonus "name:value" of the picture book, which calls health "hp" instead of "maxhp". */
function bookBonus(entry: string): string {
  const [name, value] = entry.split(':');
  return `${name === 'hp' ? 'maxhp' : name}_0_${value}_${ALL_UNITS}`;
}

/**
 * Attributes that the prosperity of a player's city gives. `text` has the form "territory level,prosperity level". The
 * territory level increases the attributes of the prosperity level.
 */
function prosperityBonuses(text: string): { level: string; props: string[] } {
  const [territoryLevel, level] = text.split(',');
  const territoryRow = TemplateReader.getTemplateArray(TemplateReader.HOME_LV_UP).find(
    ({ lv }) => lv === Number(territoryLevel),
  );
  const increaseRate = territoryRow?.rate ?? 0;
  const increase = (value: string) => withTerritory(Number(value), increaseRate);
  const prosperityRow = TemplateReader.getTemplateById(TemplateReader.BUILDING_BOOM, level);
  // "name_share_value_type,…"
  const props = splitList(prosperityRow?.prop).map((prop) => {
    const [name, share, flat, ...type] = prop.split('_');
    return [name, increase(share), increase(flat), ...type].join('_');
  });
  return { level, props };
}

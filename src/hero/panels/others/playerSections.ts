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
      ...this.featureSections(player, unit),
      ...this.unitSections(player.detailData, unit),
    ];
  }

  /** Sections that only list attributes. `texts` has the attributes of each section, by its number in `Entry`. */
  private bonusSections(texts: PlayerDetails['detailData'], kind: UnitKind): Section[] {
    const basics = sectionOf(Entry.BASICS, this.basics, (page) => page.show([texts[Entry.BASICS]]));
    // Only some editions of the game have this training of the player: "attributes|level".
    const [trained, trainingLevel] = splitPlaces(texts[Entry.TRAINING], '|');
    const hasTraining = CharData.isTV() && !!trained;
    const training = sectionOf(Entry.TRAINING, this.training, (page) => page.show([trained]), splitList(trainingLevel));
    const prosperity = prosperityBonuses(texts[Entry.PROSPERITY] ?? '');
    return [
      ...(kind === UnitKind.HERO ? [basics] : []),
      ...(hasTraining ? [training] : []),
      sectionOf(Entry.RESEARCH, this.research, (page) => page.show([texts[Entry.RESEARCH]])),
      sectionOf(Entry.BOOK, this.book, (page) => page.show(splitList(texts[Entry.BOOK]).map(bookBonus))),
      sectionOf(Entry.PROSPERITY, this.prosperity, (page) => page.show(prosperity.props), [prosperity.level]),
    ];
  }

  /** Sections of game features that have a page of their own. A player may not have begun with some of them. */
  private featureSections(player: PlayerDetails, { kind, traits }: DetailedUnit): Section[] {
    const { equipInfo, mountInfo, templeInfo, playerlv, skillInfo, ministerPower, tacticalInfo } = player;
    const usedSuits = equipInfo.filter((suit) => Object.keys(suit.equips).length || stonesOf(suit).length);
    const { [Entry.TEACHING]: taught, [Entry.DRUM]: drumLevel = '0', [Entry.RANK]: rankId } = player.detailData;
    const rank = TemplateReader.getTemplateById(TemplateReader.MILITARY, rankId);
    return [
      sectionOf(Entry.EQUIPMENT, this.equipment, (page) => usedSuits.length > 0 && page.show(usedSuits, traits)),
      sectionOf(Entry.BEAST, this.beast, (page) => !!mountInfo && page.show(mountInfo)),
      sectionOf(Entry.ARTIFACTS, this.artifacts, (page) => !!templeInfo && page.show(templeInfo, playerlv)),
      sectionOf(Entry.LEGION, this.legion, (page) => !!skillInfo && page.show(skillInfo.skillLv)),
      sectionOf(Entry.MINISTERS, this.ministers, (page) => !!ministerPower && page.show(ministerPower)),
      sectionOf(Entry.TEACHING, this.teaching, (page) => !!taught && page.show(taught)),
      sectionOf(Entry.TACTICS, this.tactics, (page) => page.show(tacticalInfo, kind)),
      sectionOf(Entry.DRUM, this.drum, (page) => page.show(drumLevel)),
      sectionOf(Entry.RANK, this.rank, (page) => !!rank && page.show(rank.id), [rank?.name]),
    ];
  }

  /** Sections with the supports (upgrades) of a troop type, and with the phantom cards that the unit wears. */
  private unitSections(texts: PlayerDetails['detailData'], { kind, phantoms }: DetailedUnit): Section[] {
    // The last entry of the setting has the title of the phantom cards. Entries are counted from 1.
    const phantomSection = sectionOf(this.lastEntry, this.phantoms, (page) => !!phantoms && page.show(phantoms));
    if (kind === UnitKind.HERO) return [phantomSection];
    // "star:attribute,…". All entries have the same star, which the title shows.
    const supports = splitList(texts[Entry.SUPPORT]).map((entry) => entry.split(':'));
    const attributes = supports.map(([, attribute]) => attribute);
    const [titleValues] = supports;
    const supportSection = sectionOf(Entry.SUPPORT, this.support, (page) => page.show(attributes), titleValues);
    return [supportSection, phantomSection];
  }
}

/**
 * The section `page`, whose title is entry `entry` of the setting, with `values` inserted into the title. `fill` draws the
 * page, and returns false if there is nothing to show.
 */
function sectionOf<P extends Page>(entry: number, page: P, fill: (page: P) => boolean, values?: unknown[]): Section {
  return { entry, page, fill: () => fill(page), values };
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

import { FunctionManage } from '../../../core/FunctionManage';
import { splitList, splitPlaces } from '../../../core/splitList';
import type { SettingId } from '../../../core/settings';
import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import { withTerritory } from '../../../home/rules';
import { CharData } from '../../../player/CharData';
import type { Page } from '../../../ui/framework/Page';
import type { PlayerDetails } from './playerDetails';
import { HeroDetailMusic } from './drumSection';
import { HeroDtailsEquip, stonesOf, type UnitTraits } from './equipmentSection';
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
enum Entry {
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
interface DetailedUnit {
  kind: UnitKind;
  /** The phantom cards that it wears, as "slot,open,card,skin;…". */
  phantoms: string;
  traits: UnitTraits;
}

/** Type of attributes that help all heroes and troops. */
const ALL_UNITS = '530001000';
/**
 * Converts a bonus "name:value" of the picture book to the form "name_share_value_type" of all other bonuses. The book
 * calls health "hp" instead of "maxhp".
 */
const bookBonus = (entry: string) => {
  const [name, value] = entry.split(':');
  return `${name === 'hp' ? 'maxhp' : name}_0_${value}_${ALL_UNITS}`;
};

/**
 * The sections of a window about another player's hero or troops, one below the other. `show` makes all sections,
 * leaves out those that the player has not unlocked, and draws the others. `HeroInfoRender` puts them into the rows of
 * the list.
 */
export class DetailList {
  private sections: readonly Section[] = [];
  /** Level of the player to whom the hero or the troops belong. */
  private level = 0;
  /** The entries of the setting, each as [id, feature, title]. */
  private readonly funAry: string[][];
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
   * Pages that are shown in place of empty sections, by the page of the empty section. They only say that there is
   * nothing yet.
   */
  private readonly emptyPages = new Map<Page, HeroDetailAddProp>();

  /**
   * `setting` has one entry "id:feature:title" for each section. `feature` is the `FunctionManageIdx` of the game
   * feature that unlocks the section.
   */
  constructor(
    private readonly list: UiList,
    setting: SettingId,
  ) {
    this.funAry = splitList(TemplateReader.getGameConfig(setting)).map((entry) => entry.split(':'));
    list.setRenderer(this, this.HeroInfoRender);
    // The equipment section has changed its height: redraw the list, so that the sections below it move.
    this.equipment.onResized = () => (list.numItems = this.sections.length);
  }

  /**
   * Shows `firstSections`, which describe the unit itself, and below them everything of the player that strengthens it.
   */
  show(firstSections: readonly Section[], player: PlayerDetails, unit: DetailedUnit): void {
    this.level = player.playerlv;
    const allSections = [
      ...firstSections,
      ...this.bonusSections(player.detailData, unit.kind),
      ...this.possessionSections(player, unit.traits),
      ...this.skillSections(player, unit.kind),
      ...this.unitSections(player.detailData, unit),
    ];
    const openSections = allSections.filter((section) => this.isOpen(section));
    this.sections = openSections.map((section) => this.fillSection(section));
    this.list.numItems = this.sections.length;
    this.list.scrollPane?.scrollTop();
  }

  /** Draws a section. If it has nothing to show, returns it with a page that says so. */
  private fillSection(section: Section): Section {
    const hasContent = section.fill();
    if (hasContent) return section;
    const note = this.emptyPages.get(section.page) ?? new HeroDetailAddProp();
    this.emptyPages.set(section.page, note);
    note.show([]);
    return { ...section, page: note };
  }

  /** Sections that only list attributes. `texts` has these attributes by the number of the section. */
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

  /** Sections with the player's equipment, god beasts and artifacts. */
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
      sectionOf(Entry.RANK, rank, () => !!rankRow && rank.show(rankRow.id), [rankRow?.name]),
    ];
  }

  /** Sections with the supports (upgrades) of a troop type, and with the phantom cards that the unit wears. */
  private unitSections(texts: PlayerDetails['detailData'], { kind, phantoms }: DetailedUnit): Section[] {
    // Entries are counted from 1. The last one has the title of the phantom cards.
    const phantomEntry = this.funAry.length;
    const phantomSection = sectionOf(phantomEntry, this.phantoms, () => !!phantoms && this.phantoms.show(phantoms));
    if (kind === UnitKind.HERO) return [phantomSection];
    // "star:attribute,…". All entries have the same star, which the title shows.
    const supports = splitList(texts[Entry.SUPPORT]).map((entry) => entry.split(':'));
    const attributes = supports.map(([, attribute]) => attribute);
    const [titleValues] = supports;
    const supportSection = sectionOf(Entry.SUPPORT, this.support, () => this.support.show(attributes), titleValues);
    return [supportSection, phantomSection];
  }

  /** Ids of the game feature that unlocks a section, and of the section's title. */
  private settingOf({ entry }: Section): { feature?: number; title?: number } {
    const [, feature, title] = entry ? (this.funAry[entry - 1] ?? []).map(Number) : [];
    return { feature, title };
  }

  private isOpen(section: Section): boolean {
    const { feature } = this.settingOf(section);
    // The training of a hero is shown even if the player's level is too low for the game feature "training".
    return !feature || section.entry === Entry.TRAINING || FunctionManage.inst.getOpenLV(feature) <= this.level;
  }

  /** Puts a section and its title into a row of the list. */
  private HeroInfoRender(index: number, row: UiComponent): void {
    const section = this.sections[index];
    const { page, values = [] } = section;
    const { title } = this.settingOf(section);
    const heading = page.m_comBase.findChild('text_title');
    if (heading && title) heading.text = TemplateReader.getLanguageById(title as TextId, values);
    // The row may still contain a section of the previously shown player.
    row.removeChildren();
    row.addChild(page);
    page.setXY(0, 0);
    row.setSize(page.view.width, page.view.height);
  }
}

/** A section whose title is entry `entry` of the setting, with `values` inserted into the title. */
function sectionOf(entry: number, page: Page, fill: () => boolean, values?: unknown[]): Section {
  return { entry, page, fill, values };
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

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
import {
  type ShownUnit,
  HeroDetailAddProp,
  HeroDetailLegion,
  HeroDetailMilitaryRank,
  HeroDetailMinisterPower,
  HeroDetailMusic,
  HeroDetailPhantom,
  HeroDetailTeach,
  HeroDtailsEquip,
  HeroDtailsTactical,
  stonesOf,
} from './sections';
import { HeroDetailsTempleArtifact, HeroDtailsGodBeast } from './templeSections';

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
const HERO_TYPE = 1;
const ALL_UNITS = '530001000';
/**
 * Converts a bonus "name:value" of the picture book to the form "name_share_value_type" of all other bonuses. The book
 * calls health "hp" instead of "maxhp".
 */
const bookBonus = (entry: string) => {
  const [name, value] = entry.split(':');
  return `${name === 'hp' ? 'maxhp' : name}_0_${value}_${ALL_UNITS}`;
};

/** Parses "territory level,prosperity level". The territory level increases the attributes that prosperity gives. */
function prosperity(text: string): { level: string; props: string[] } {
  const [territory, level] = text.split(',');
  const rate = TemplateReader.getTemplateArray(TemplateReader.HOME_LV_UP).find(
    ({ lv }) => lv === Number(territory),
  )?.rate;
  const row = TemplateReader.getTemplateById(TemplateReader.BUILDING_BOOM, level);
  const props = splitList(row?.prop).map((prop) => {
    const [name, per, flat, ...kind] = prop.split('_');
    return [name, withTerritory(Number(per), rate ?? 0), withTerritory(Number(flat), rate ?? 0), ...kind].join('_');
  });
  return { level, props };
}

/** The sections of a window about another player's hero or troops, one below the other. */
export class DetailList {
  private sections: readonly Section[] = [];
  private level = 0;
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

  /** `type` is 1 for heroes and 2 for troops. The two have separate tactics. */
  show(
    firstSections: readonly Section[],
    player: PlayerDetails,
    phantoms: string,
    type: 1 | 2,
    shown: ShownUnit,
  ): void {
    this.level = player.playerlv;
    const { detailData: texts, equipInfo, mountInfo, templeInfo, skillInfo, ministerPower, tacticalInfo } = player;
    const suits = equipInfo.filter((suit) => Object.keys(suit.equips).length || stonesOf(suit).length);
    const wealth = prosperity(texts[Entry.PROSPERITY] ?? '');
    const [trained, training] = splitPlaces(texts[Entry.TRAINING], '|');
    const rank = TemplateReader.getTemplateById(TemplateReader.MILITARY, texts[Entry.RANK]);
    const support = splitList(texts[Entry.SUPPORT]).map((item) => item.split(':'));
    const section = (entry: Entry, page: Page, fill: () => boolean, values?: unknown[]) => ({
      entry,
      page,
      fill,
      values,
    });
    const allSections: Section[] = [
      ...firstSections,
      ...(type === HERO_TYPE
        ? [section(Entry.BASICS, this.basics, () => this.basics.show([texts[Entry.BASICS]]))]
        : []),
      ...(CharData.isTV() && trained
        ? [section(Entry.TRAINING, this.training, () => this.training.show([trained]), splitList(training))]
        : []),
      section(Entry.RESEARCH, this.research, () => this.research.show([texts[Entry.RESEARCH]])),
      section(Entry.BOOK, this.book, () => this.book.show(splitList(texts[Entry.BOOK]).map(bookBonus))),
      section(Entry.PROSPERITY, this.prosperity, () => this.prosperity.show(wealth.props), [wealth.level]),
      section(Entry.EQUIPMENT, this.equipment, () => suits.length > 0 && (this.equipment.show(suits, shown), true)),
      section(Entry.BEAST, this.beast, () => !!mountInfo && this.beast.show(mountInfo)),
      section(
        Entry.ARTIFACTS,
        this.artifacts,
        () => !!templeInfo && (this.artifacts.show(templeInfo, player.playerlv), true),
      ),
      section(Entry.LEGION, this.legion, () => !!skillInfo && this.legion.show(skillInfo.skillLv)),
      section(Entry.MINISTERS, this.ministers, () => !!ministerPower && this.ministers.show(ministerPower)),
      section(
        Entry.TEACHING,
        this.teaching,
        () => !!texts[Entry.TEACHING] && this.teaching.show(texts[Entry.TEACHING]),
      ),
      section(Entry.TACTICS, this.tactics, () => this.tactics.show(tacticalInfo, type)),
      section(Entry.DRUM, this.drum, () => this.drum.show(texts[Entry.DRUM] ?? '0')),
      section(Entry.RANK, this.rank, () => !!rank && (this.rank.show(rank.id), true), [rank?.name]),
      ...(type === HERO_TYPE
        ? []
        : [section(Entry.SUPPORT, this.support, () => this.support.show(support.map(([, prop]) => prop)), support[0])]),
      {
        page: this.phantoms,
        entry: this.funAry.length,
        fill: () => !!phantoms && (this.phantoms.show(phantoms), true),
      },
    ];
    this.sections = allSections
      .filter((one) => this.isOpen(one))
      .map((one) => (one.fill() ? one : { ...one, page: this.emptyPageFor(one.page) }));
    this.list.numItems = this.sections.length;
    this.list.scrollPane?.scrollTop();
  }

  private emptyPageFor(page: Page): Page {
    const note = this.emptyPages.get(page) ?? new HeroDetailAddProp();
    this.emptyPages.set(page, note);
    note.show([]);
    return note;
  }

  private titleOf({ entry }: Section): number[] {
    return entry ? (this.funAry[entry - 1]?.slice(1) ?? []).map(Number) : [];
  }

  private isOpen(section: Section): boolean {
    const [functionId] = this.titleOf(section);
    // The training of a hero is shown even if the player's level is too low for the game feature "training".
    return !functionId || section.entry === Entry.TRAINING || FunctionManage.inst.getOpenLV(functionId) <= this.level;
  }

  private HeroInfoRender(index: number, row: UiComponent): void {
    const section = this.sections[index];
    const { page, values = [] } = section;
    const [, title] = this.titleOf(section);
    const heading = page.m_comBase.findChild('text_title');
    if (heading && title) heading.text = TemplateReader.getLanguageById(title as TextId, values);
    // The row may still contain a section of the previously shown player.
    row.removeChildren();
    row.addChild(page);
    page.setXY(0, 0);
    row.setSize(page.view.width, page.view.height);
  }
}

import { FunctionManage } from '../../../core/FunctionManage';
import { splitList } from '../../../core/splitList';
import type { SettingId } from '../../../core/settings';
import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import type { Page } from '../../../ui/framework/Page';
import type { PlayerDetails } from './playerDetails';
import { type DetailedUnit, Entry, PlayerSections, type Section } from './playerSections';
import { HeroDetailAddProp } from './sections';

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
  private readonly playerSections: PlayerSections;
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
    // If a section has changed its height, the list is drawn again, so that the sections below it move.
    this.playerSections = new PlayerSections(this.funAry.length, () => (list.numItems = this.sections.length));
  }

  /**
   * Shows `firstSections`, which describe the unit itself, and below them everything of the player that strengthens it.
   */
  show(firstSections: readonly Section[], player: PlayerDetails, unit: DetailedUnit): void {
    this.level = player.playerlv;
    const allSections = [...firstSections, ...this.playerSections.sectionsOf(player, unit)];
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
    // The section's title is a text with gaps for `values`.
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

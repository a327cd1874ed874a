import { FunctionManage } from '../../../core/FunctionManage';
import { splitList } from '../../../core/splitList';
import type { SettingId } from '../../../core/settings';
import { TemplateReader } from '../../../core/TemplateReader';
import type { TextId } from '../../../core/texts';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import type { Page } from '../../../ui/framework/Page';
import type { LordDetails } from './lordDetails';
import { HeroDetailAddProp, HeroDetailMilitaryRank, HeroDetailPhantom, HeroDtailsEquip } from './sections';

/** One section: the entry of the setting that names it and says when it opens, and how it fills itself. */
export interface Section {
  page: Page;
  /** None for sections without a title and a gate. */
  entry?: number;
  /** False when there is nothing to tell. */
  fill(): boolean;
}

const WORN_CARD = /(true|false),[1-9]/;

enum Entry {
  BOOK = 5,
  EQUIPMENT = 7,
  RANK = 15,
}

/** The sections of a window about another lord's hero or troops, one below the other. */
export class DetailList {
  private sections: readonly Section[] = [];
  private level = 0;
  private readonly entries: string[][];
  private readonly book = new HeroDetailAddProp();
  private readonly equipment = new HeroDtailsEquip();
  private readonly rank = new HeroDetailMilitaryRank();
  private readonly phantoms = new HeroDetailPhantom();

  /** `setting` holds "id:function:title,…". */
  constructor(
    private readonly list: UiList,
    setting: SettingId,
  ) {
    this.entries = splitList(TemplateReader.getGameConfig(setting)).map((entry) => entry.split(':'));
    list.setRenderer(this, this.draw);
    this.equipment.resized = () =>
      this.draw(
        this.sections.findIndex(({ page }) => page === this.equipment),
        null,
      );
  }

  show(own: readonly Section[], lord: LordDetails, phantoms: string): void {
    this.level = lord.playerlv;
    const { detailData, equipInfo } = lord;
    const suits = equipInfo.filter(({ equips }) => Object.keys(equips).length);
    this.sections = [
      ...own,
      {
        page: this.equipment,
        entry: Entry.EQUIPMENT,
        fill: () => suits.length > 0 && (this.equipment.show(suits), true),
      },
      {
        page: this.rank,
        entry: Entry.RANK,
        fill: () => !!detailData[Entry.RANK] && (this.rank.show(Number(detailData[Entry.RANK])), true),
      },
      {
        page: this.book,
        entry: Entry.BOOK,
        fill: () => !!detailData[Entry.BOOK] && (this.book.show(detailData[Entry.BOOK]), true),
      },
      {
        page: this.phantoms,
        entry: this.entries.length,
        fill: () => WORN_CARD.test(phantoms) && (this.phantoms.show(phantoms), true),
      },
    ];
    this.list.numItems = this.sections.length;
    this.list.scrollPane?.scrollTop();
  }

  private draw(index: number, given: UiComponent | null): void {
    const row = given ?? (this.list.rowAt(index) as UiComponent);
    const { page, entry, fill } = this.sections[index];
    const [, functionId, title] = entry ? this.entries[entry - 1].map(Number) : [];
    const heading = page.m_comBase.findChild('text_title');
    if (given && heading && title) heading.text = TemplateReader.getLanguageById(title as TextId);
    const isOpen = !functionId || FunctionManage.inst.getOpenLV(functionId) <= this.level;
    row.visible = isOpen && (!given || fill());
    row.addChild(page);
    page.setXY(0, 0);
    row.setSize(page.view.width, row.visible ? page.view.height : 0);
  }
}

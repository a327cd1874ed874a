import { explain } from '../core/explain';
import { GameDataConfig } from '../core/GameDataConfig';
import { clearHeroPortrait, showHeroPortrait } from '../core/heroPortrait';
import { cityName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { isTroopPool, POOL_TITLES, UnitGrade } from './poolRules';
import { ITEMS, type PreviewEntry, type PreviewRow, previewRows } from './previewRules';
import { previewEntries } from './previewEntries';
import type { PubKakuPreviewData } from './PubParams';
import { PubTab } from './PubTab';
import { fillUnit, OwnerMark, SlotStyle } from './wishSlots';

/** Help text of each pool. */
const RULES: Record<PubTab, TextId> = {
  [PubTab.Normal]: 9900035,
  [PubTab.Senior]: 9900036,
  [PubTab.God]: 9900156,
  [PubTab.CROSS_SERVER]: 9900201,
  [PubTab.HERORECUIT]: 9900217,
  [PubTab.Army_Normal]: 9900222,
  [PubTab.Army_Senior]: 9900223,
};
const SENIOR_WITH_SSS_TEXT = 9900045;
const ABOUT_SSS_TEXT = 9900044;
/** Titles above the heroes or troop types of each grade, from SSS down to A. */
const HERO_TITLES: TextId[] = [110204, 110205, 110206, 110207];
const TROOP_TITLES: TextId[] = [Text.SSS_TROOPS, Text.SS_TROOPS, Text.S_TROOPS, Text.A_TROOPS];
/** Page of the controller `c_title` for the title above the items. The pages before it are those of the grades. */
const ITEM_TITLE = 4;
const PER_LINE = 8;
const TITLE_ROW = 'ui://Pub/pool_title';
const ENTRY_ROW = 'ui://Pub/pool_line';

/** Pages of the controller `c_style` of an entry. */
enum EntryStyle {
  UNIT,
  ITEM,
}

type EntryCell = UiOf<'Pub/pool_line.list_entry_item'>;

/**
 * Window with everything that a pool contains (all possible rewards of its draws). `previewEntries` collects the
 * rewards. `previewRows` arranges them in rows: a title above each grade (`drawTitle`), and lines with several rewards
 * (`drawEntry`). The best hero or troop type is shown large beside the list.
 */
export class PubKakuPreview extends QF_Window<'Pub/Pubheroshow'> {
  private tab = PubTab.Senior;
  /** Rows of the list. */
  private m_seniorArrItem: PreviewRow[] = [];
  /** Whether the list has a title for heroes or troop types of grade SSS. */
  private m_isHaveSSS = false;

  constructor() {
    super('Pub/Pubheroshow');
    const { view } = this;
    const list = view.getChild('list_hero');
    list.itemProvider = (index: number) => ('title' in this.m_seniorArrItem[index] ? TITLE_ROW : ENTRY_ROW);
    list.setRenderer(this, this.drawRow);
    const helpButton = view.getChild('btn_tips');
    helpButton.onClick(this, () => explain(this.helpText, helpButton));
    view.getChild('btn_odds').onClick(this, () => openPanel(PanelManageIdx.PUB_PREVIEW));
    view.getChild('btn_des').onClick(this, () => openPanel(PanelManageIdx.PUB_FEED_BACK));
  }

  /** Lists the rewards of the pool `record.tab`. Most pools have a title above the rewards of each grade. */
  override onDisplay(record: PubKakuPreviewData): boolean {
    super.onDisplay(record);
    const { tab } = record;
    this.tab = tab;
    this.setTitle({ strTitle: TemplateReader.getLanguageById(POOL_TITLES[tab]) });

    const entries = previewEntries(tab, record.cardBao);
    const hasTitles = tab !== PubTab.Normal && tab !== PubTab.God;
    this.m_isHaveSSS = hasTitles && entries.some(({ isUnit, grade }) => isUnit && grade >= UnitGrade.SSS);
    this.m_seniorArrItem = previewRows(entries, hasTitles, PER_LINE);
    this.view.getChild('list_hero').numItems = this.m_seniorArrItem.length;
    this.drawBest(bestOf(entries));
    return true;
  }

  private get helpText(): TextId {
    return this.tab === PubTab.Senior && this.m_isHaveSSS ? SENIOR_WITH_SSS_TEXT : RULES[this.tab];
  }

  /** Shows the best hero or troop type that the player can draw, large beside the list. */
  private drawBest(best: PreviewEntry | undefined): void {
    const view = this.view.getChild('com_best');
    view.visible = !!best;
    if (!best) return;
    const { id, grade } = best;
    const isTroop = isTroopPool(this.tab);
    view.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(grade);
    view.getChild('lod_army').url = isTroop ? ResConfig.getArmyAllBodyUrl(id) : '';
    if (isTroop) clearHeroPortrait(view.getChild('lod_hero'));
    else showHeroPortrait(view.getChild('lod_hero'), null, id);
    const table = isTroop ? TemplateReader.ARMY : TemplateReader.HERO;
    view.getChild('text_name').text = TemplateReader.getTemplateById(table, id)?.name ?? '';
  }

  private drawRow(index: number, item: UiComponent): void {
    const row = this.m_seniorArrItem[index];
    if ('title' in row) this.drawTitle(row.title, item as UiOf<'Pub/pool_title'>);
    else this.drawLine(row.entries, item as UiOf<'Pub/pool_line'>);
  }

  /** Draws the title above the heroes or troop types of a grade, or above the items. */
  private drawTitle(grade: number, item: UiOf<'Pub/pool_title'>): void {
    const { page, text } = titleAbove(grade, this.tab);
    item.setPage('c_title', page);
    item.getChild('title').text = TemplateReader.getLanguageById(text);
    const hasHelp = grade === UnitGrade.SSS && this.tab === PubTab.CROSS_SERVER;
    item.setPage('c_show', hasHelp);
    const helpButton = item.getChild('btn_tips');
    helpButton.offAll(this);
    helpButton.onClick(this, () => explain(ABOUT_SSS_TEXT, helpButton));
  }

  private drawLine(entries: PreviewEntry[], item: UiOf<'Pub/pool_line'>): void {
    const list = item.getChild('list_entry');
    list.itemRenderer = (index: number, cell: EntryCell) => this.drawEntry(entries[index], cell);
    list.numItems = entries.length;
  }

  /** Draws a hero, troop type or item of the pool. A tap opens its details. */
  private drawEntry({ item, id, isUnit, isFeatured, lockedBy }: PreviewEntry, cell: EntryCell): void {
    cell.setPage('c_style', isUnit ? EntryStyle.UNIT : EntryStyle.ITEM);
    cell.offAll(this);
    if (!isUnit) {
      ComSlot.setComSlot(cell.getChild('com_icon'), item).setOnClick(true);
      return;
    }

    const slot = cell.getChild('btn_hero');
    fillUnit(slot, item);
    slot.setPage('c_herostate', OwnerMark.PREVIEW);
    slot.setPage('nameShow', true);

    // Heroes can be locked until the player has won a city of the campaign, but not in the pool of the limited hero.
    const lockingCity = this.tab === PubTab.HERORECUIT ? 0 : lockedBy;
    const unlockedStyle = isFeatured ? SlotStyle.FEATURED : SlotStyle.PLAIN;
    slot.setPage('c_style', lockingCity ? SlotStyle.LOCKED : unlockedStyle);
    slot.getChild('text_city').text = lockingCity
      ? TemplateReader.getLanguageById(Text.CLEAR_TO_UNLOCK, cityName(lockingCity))
      : '';

    const isTroop = Number(item.split(':')[0]) === GameDataConfig.COST_TYPE_ARMY;
    cell.onClick(this, () => {
      if (isTroop) openPanel(PanelManageIdx.CAMP_SHARE, { id, isPreview: true });
      else openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true, isPub: true });
    });
  }
}

/** The featured hero, or else one of the highest grade that is not locked. */
function bestOf(entries: readonly PreviewEntry[]): PreviewEntry | undefined {
  const units = entries.filter(({ isUnit, lockedBy }) => isUnit && !lockedBy);
  const highestGrade = Math.max(...units.map(({ grade }) => grade));
  return units.find(({ isFeatured }) => isFeatured) ?? units.find(({ grade }) => grade === highestGrade);
}

/** The title above a grade, or above the items: its text, and its page of `c_title`. */
function titleAbove(grade: number, tab: PubTab): { page: number; text: TextId } {
  if (grade === ITEMS) return { page: ITEM_TITLE, text: Text.FRAGMENTS };
  // The titles and pages begin with SSS. A higher grade has the title of SSS, too.
  const gradesBelowSss = Math.max(UnitGrade.SSS - grade, 0);
  const titles = isTroopPool(tab) ? TROOP_TITLES : HERO_TITLES;
  return { page: gradesBelowSss, text: titles[gradesBelowSss] ?? 0 };
}

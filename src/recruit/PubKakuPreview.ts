import { explain } from '../core/explain';
import { ActivityLogic } from '../activity/ActivityLogic';
import { ActivityDefineType } from '../core/ActivityDefineType';
import { GameDataConfig } from '../core/GameDataConfig';
import { ManageBasis } from '../core/ManageBasis';
import { cityName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { WorldMapData } from '../worldmap/WorldMapData';
import { isTroopPool, POOL_KINDS, POOL_TITLES } from './poolRules';
import { ITEMS, type PreviewEntry, type PreviewRow, previewRows } from './previewRules';
import { PubLogic } from './PubLogic';
import type { PubKakuPreviewData } from './PubParams';
import { PubTab } from './PubTab';
import { fillUnit } from './wishSlots';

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
const BEST = 6;
/** Text ids of the titles above the units of each grade, from SSS down to A. */
const HERO_GRADES: TextId[] = [110204, 110205, 110206, 110207];
const TROOP_GRADES: TextId[] = [Text.SSS_TROOPS, Text.SS_TROOPS, Text.S_TROOPS, Text.A_TROOPS];
const ITEM_TITLE = 4;
const PER_LINE = 8;
const TITLE_ROW = 'ui://Pub/pool_title';
const ENTRY_ROW = 'ui://Pub/pool_line';

/** Window with everything that a pool contains (all possible rewards of its draws). */
export class PubKakuPreview extends QF_Window<'Pub/Pubheroshow'> {
  private tab = PubTab.Senior;
  private m_seniorArrItem: PreviewRow[] = [];
  private m_isHaveSSS = false;

  constructor() {
    super('Pub/Pubheroshow');
    const { view } = this;
    const list = view.getChild('list_hero');
    list.itemProvider = (index: number) => ('title' in this.m_seniorArrItem[index] ? TITLE_ROW : ENTRY_ROW);
    list.setRenderer(this, this.drawRow);
    const tips = view.getChild('btn_tips');
    tips.onClick(this, () =>
      explain(this.tab === PubTab.Senior && this.m_isHaveSSS ? SENIOR_WITH_SSS_TEXT : RULES[this.tab], tips),
    );
    view.getChild('btn_odds').onClick(this, () => openPanel(PanelManageIdx.PUB_PREVIEW));
    view.getChild('btn_des').onClick(this, () => openPanel(PanelManageIdx.PUB_FEED_BACK));
  }

  override onDisplay(record: PubKakuPreviewData): boolean {
    super.onDisplay(record);
    const { tab } = record;
    this.tab = tab;
    this.setTitle({ strTitle: TemplateReader.getLanguageById(POOL_TITLES[tab]) });
    const entries = PubLogic.getKuaku(
      POOL_KINDS[tab],
      tab === PubTab.CROSS_SERVER ? seasonKey(record.cardBao) : -1,
    ).map(previewEntry);
    const grouped = tab !== PubTab.Normal && tab !== PubTab.God;
    this.m_isHaveSSS = grouped && entries.some(({ isUnit, grade }) => isUnit && grade >= BEST);
    this.m_seniorArrItem = previewRows(entries, grouped, PER_LINE);
    this.view.getChild('list_hero').numItems = this.m_seniorArrItem.length;
    return true;
  }

  private drawRow(index: number, item: UiComponent): void {
    const row = this.m_seniorArrItem[index];
    if ('title' in row) this.drawTitle(row.title, item as UiOf<'Pub/pool_title'>);
    else this.drawLine(row.entries, item as UiOf<'Pub/pool_line'>);
  }

  private drawTitle(grade: number, item: UiOf<'Pub/pool_title'>): void {
    const place = grade === ITEMS ? ITEM_TITLE : Math.max(BEST - grade, 0);
    item.setPage('c_title', place);
    item.setPage('c_show', grade === BEST && this.tab === PubTab.CROSS_SERVER);
    item.getChild('title').text = TemplateReader.getLanguageById(
      grade === ITEMS ? Text.FRAGMENTS : ((isTroopPool(this.tab) ? TROOP_GRADES : HERO_GRADES)[place] ?? 0),
    );
    const tips = item.getChild('btn_tips');
    tips.offAll(this);
    tips.onClick(this, () => explain(ABOUT_SSS_TEXT, tips));
  }

  private drawLine(entries: PreviewEntry[], item: UiOf<'Pub/pool_line'>): void {
    const list = item.getChild('list_entry');
    list.itemRenderer = (index: number, cell: UiOf<'Pub/pool_line.list_entry_item'>) =>
      this.drawEntry(entries[index], cell);
    list.numItems = entries.length;
  }

  private drawEntry(
    { item, isUnit, id, isFeatured, lockedBy }: PreviewEntry,
    cell: UiOf<'Pub/pool_line.list_entry_item'>,
  ): void {
    cell.setPage('c_style', isUnit ? 0 : 1);
    cell.offAll(this);
    if (!isUnit) {
      ComSlot.setComSlot(cell.getChild('com_icon'), item).setOnClick(true);
      return;
    }
    // Heroes of other pools can be locked until the player has won a city of the campaign. The pool of the limited hero
    // has no such locks.
    const city = lockedBy && this.tab !== PubTab.HERORECUIT ? lockedBy : 0;
    const slot = cell.getChild('btn_hero');
    const isTroop = Number(item.split(':')[0]) === GameDataConfig.COST_TYPE_ARMY;
    fillUnit(slot, item);
    slot.setPage('c_herostate', 3);
    slot.setPage('nameShow', 1);
    slot.setPage('c_style', city ? 2 : isFeatured ? 1 : 0);
    slot.getChild('text_city').text = city ? TemplateReader.getLanguageById(Text.CLEAR_TO_UNLOCK, cityName(city)) : '';
    cell.onClick(this, () => {
      if (isTroop) openPanel(PanelManageIdx.CAMP_SHARE, { id, isPreview: true });
      else openPanel(PanelManageIdx.HERO_SHARE, { id, shareType: 1, isMax: true, isPub: true });
    });
  }
}

function previewEntry(item: string): PreviewEntry {
  const [type, id] = item.split(':').map(Number);
  if (type === GameDataConfig.COST_TYPE_HERO) {
    const row = TemplateReader.getTemplateById(TemplateReader.HERO, id);
    const city = PubLogic.isShowHeroByRateShow(id) ? 0 : PubLogic.getHeroCityID(id);
    const isFeatured = id === ActivityLogic.getActivityGodRecruitHeroID();
    return {
      item,
      isUnit: true,
      grade: row?.potential ?? 0,
      star: row?.star ?? 0,
      id,
      isFeatured,
      lockedBy: city > WorldMapData.getMaxCityPid() ? city : 0,
    };
  }
  const isTroop = type === GameDataConfig.COST_TYPE_ARMY;
  const row = TemplateReader.getTemplateById(isTroop ? TemplateReader.ARMY : TemplateReader.ITEM, id);
  return { item, isUnit: isTroop, grade: row?.quality ?? 0, star: 0, id, isFeatured: false, lockedBy: 0 };
}

/**
 * Key of a set of heroes in the pool tables: 100 * season (contest of four servers) + number of the set (`card`). If
 * `card` is 0 or `isCrossService` returns false, the set of the running event is used.
 */
function seasonKey(card: number): number {
  const season = ManageBasis.CrossServerLogic;
  const event = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.PUB_CROSS_SERVER)?.mapOtherInfo;
  if (season?.isCrossService() && card) return 100 * season.getSeason() + card;
  return event ? 100 * (event.season ?? 0) + (event.card ?? 0) : -1;
}

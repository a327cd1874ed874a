import type { ComPublicData } from '../core/ComPublicData';
import { hasId } from '../core/hasId';
import { ManageBasis } from '../core/ManageBasis';
import { itemName } from '../core/names';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import type { TableRows } from '../core/TableRows';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { CityData } from '../worldmap/CityData';

const PEACE_TEXT: TextId = 601785;
const OF_CITIES_TEXT = 601801;
const OF_BUILDINGS_TEXT = 601800;
const JOBS = [1, 2, 3, 4] as const;

export interface LeginJobUpData {
  langId: TextId;
  itemName: string;
  /** Bonus that each post has on the levy of this item, in ten-thousandths. */
  shares: number[];
}

type Fame = TableRows['FACTION_FAME'];

/** Reads columns of the form "item:share,…". All posts list the same items. */
function itemShares(
  fame: Fame,
  column: 'LegionLevy' | 'BuildingLevy',
  langId: TextId,
  excludedItems = '',
): LeginJobUpData[] {
  const columns = JOBS.map((job) => splitList(fame[`${column}${job}`]).map((pair) => pair.split(':')));
  return columns[0].flatMap(([id], i) =>
    hasId(excludedItems, id)
      ? []
      : {
          langId,
          itemName: itemName(id),
          shares: columns.map((pairs) => Number(pairs[i]?.[1] ?? 0)),
        },
  );
}

/** Shows by how much each post increases the levies, the resources that members collect from cities and buildings. */
export class LegionJobUpInfo extends QF_Window<'Legion/win_job'> {
  private fameIndex = 0;
  private rows: LeginJobUpData[] = [];

  constructor() {
    super('Legion/win_job');
    const fames = this.view.getChild('list_fame');
    fames.setRenderer(this, (index: number, item: UiOf<'Legion/win_job.list_fame_item'>) => {
      item.setPage('button', index === this.fameIndex);
      item.getChild('title').text = TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME)[index].fame;
    });
    fames.on('clickitem', this, (item: UiOf<'Legion/win_job.list_fame_item'>) => {
      this.fameIndex = fames.children.indexOf(item);
      this.update();
    });
    this.view.getChild('com_infor').getChild('list_num').setRenderer(this, this.draw);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const current = CityData.getFameID();
    this.fameIndex = current ? (Number(record?.tab) || current) - 1 : 0;
    this.update();
    if (current) this.view.getChild('list_fame').scrollToView(current - 1);
    return true;
  }

  update(): void {
    const fames = TemplateReader.getTemplateArray(TemplateReader.FACTION_FAME);
    const fame = fames[this.fameIndex];
    const season = ManageBasis.CrossServerLogic.isCrossService();
    const peace = { langId: PEACE_TEXT, itemName: '', shares: JOBS.map((job) => fame[`LegionLevyPeace${job}`]) };
    const leftOut = season ? '' : TemplateReader.getGameConfig(Setting.NOT_LEVIED);
    this.rows = [
      ...(season ? itemShares(fame, 'LegionLevy', OF_CITIES_TEXT) : [peace]),
      ...itemShares(fame, 'BuildingLevy', OF_BUILDINGS_TEXT, leftOut),
    ];
    this.view.getChild('list_fame').numItems = fames.length;
    this.view.getChild('com_infor').getChild('list_num').numItems = this.rows.length;
  }

  private draw(index: number, item: UiOf<'Legion/win_job.com_infor.list_num_item'>): void {
    const { langId, itemName, shares } = this.rows[index];
    item.getChild('btn_title').title = TemplateReader.getLanguageById2(langId, itemName);
    for (const job of JOBS) item.getChild(`text_player_rank${job}`).text = `${shares[job - 1] / 100}%`;
  }
}

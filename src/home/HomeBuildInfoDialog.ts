import { GameDataConfig as D } from '../core/GameDataConfig';
import { ResConfig } from '../core/ResConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import type { BuildCell } from './city/BuildCell';
import { BuildData } from './BuildData';
import { effectCell } from './city/buildingEffects';
import type { HomeBuildInfoParam } from './panelRecords';
import { WITHOUT_LEVELS } from './rules';

/** Headings of the columns: level, prosperity and effects. */
const COLUMNS = { text_dadian_1: 105009, text_dadian_2: Text.PROSPERITY, text_dadian_3: 105046 } as const;
/** Keeps a cell without effects as high as the others. */
const EMPTY_CELL = ' ';

/** The player's buildings that have levels. If there are several of a kind, only the one with the highest level. */
function highestBuildings(): BuildCell[] {
  const ids = new Set(BuildData.instance.getLandList().map(({ id }) => id));
  return [...ids]
    .sort((a, b) => a - b)
    .map((id) => BuildData.getBuildInfoByBuildID(id)!)
    .filter((land) => land.temBuild?.subfun !== WITHOUT_LEVELS && !land.isLockBuild && !land.isPlot);
}

/** Dialog with the effects of every level of the player's buildings. */
export class HomeBuildInfoDialog extends QF_Dialog<'Home/BuildInfoDialog'> {
  private kinds: BuildCell[] = [];
  private levels: RowOf<'BuildingLevel'>[] = [];

  constructor() {
    super('Home/BuildInfoDialog');
    const { view } = this;
    view
      .getChild('list_title')
      .setRenderer(this, (index, row) => void (row.getChild('title').text = this.kinds[index].name));
    view.getChild('list_title').on('clickitem', this, this.update);
    view.getChild('list_content').setRenderer(this, this.drawLevel);
    for (const [name, text] of Object.entries(COLUMNS))
      view.getChild('com_content_title').getChild(name as keyof typeof COLUMNS).text =
        TemplateReader.getLanguageById(text);
  }

  /** The building that the player has chosen in the list. */
  private get land(): BuildCell {
    return this.kinds[this.view.getChild('list_title').selectedIndex] ?? this.kinds[0];
  }

  /** Opens with the building of `record`. */
  override onDisplay(record: HomeBuildInfoParam | null = null): boolean {
    super.onDisplay(record);
    this.kinds = highestBuildings();
    if (!this.kinds.length) return false;
    const list = this.view.getChild('list_title');
    list.numItems = this.kinds.length;
    const chosen = this.kinds.findIndex(({ id }) => id === record?.buildData?.id);
    list.selectedIndex = Math.max(0, chosen);
    this.update();
    return true;
  }

  /** Shows the chosen building and all its levels, scrolled to the present one. */
  update(): void {
    const { view, land } = this;
    this.levels = TemplateReader.getTemplateArray(TemplateReader.BUILD_LEVEL).filter(({ bid }) => bid === land.id);
    view.getChild('text_build_name').text =
      `${land.name}${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${land.level}`;
    const description = land.temBuild?.desc;
    view.getChild('text_build_des').text = description ? TemplateReader.getLanguageById(String(description)) : '';
    view.getChild('lod_build_icon').url = ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, land.id);
    const list = view.getChild('list_content');
    list.numItems = this.levels.length;
    // The level before the present one stays visible above it. Level 1 is in row 0.
    const previousLevelRow = Math.max(land.level - 2, 0);
    const [isAnimated, isAtTop] = [false, true];
    list.scrollToView(previousLevelRow, isAnimated, isAtTop);
  }

  /** Shows what a level brings. The present level has another colour. */
  private drawLevel(index: number, row: UiOf<'Home/BuildInfoDialog.list_content_item'>): void {
    const { lv: level, boom: prosperity, bid: building } = this.levels[index];
    row.setPage('c_bg', index % 2);
    const cells = {
      text_dadian_1: level,
      text_dadian_2: prosperity,
      text_dadian_3: effectCell(building, level) || EMPTY_CELL,
    };
    const isPresentLevel = level === this.land.level;
    for (const [name, value] of Object.entries(cells)) {
      const cell = row.getChild(name as keyof typeof cells);
      cell.text = String(value);
      cell.color = isPresentLevel ? D.RGB_2 : D.RGB_1;
    }
  }
}

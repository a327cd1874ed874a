import { GameDataConfig as D } from '../core/GameDataConfig';
import { ResConfig } from '../core/ResConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import type { BuildCell } from './BuildCell';
import { BuildData } from './BuildData';
import { effectCell } from './buildingEffects';
import type { HomeBuildInfoParam } from './panelRecords';

const COLUMNS = { text_dadian_1: 105009, text_dadian_2: Text.PROSPERITY, text_dadian_3: 105046 } as const;

/** The player's buildings. If there are several of a kind, only the one with the highest level. */
function highestBuildings(): BuildCell[] {
  const ids = new Set(BuildData.instance.getLandList().map(({ id }) => id));
  return [...ids]
    .sort((a, b) => a - b)
    .map((id) => BuildData.getBuildInfoByBuildID(id)!)
    .filter((land) => land.temBuild?.subfun !== '0' && !land.isLockBuild && !land.isPlot);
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

  private get land(): BuildCell {
    return this.kinds[this.view.getChild('list_title').selectedIndex] ?? this.kinds[0];
  }

  override onDisplay(record: HomeBuildInfoParam | null = null): boolean {
    super.onDisplay(record);
    this.kinds = highestBuildings();
    if (!this.kinds.length) return false;
    const list = this.view.getChild('list_title');
    list.numItems = this.kinds.length;
    list.selectedIndex = Math.max(
      0,
      this.kinds.findIndex(({ id }) => id === record?.buildData?.id),
    );
    this.update();
    return true;
  }

  update(): void {
    const { view, land } = this;
    this.levels = TemplateReader.getTemplateArray(TemplateReader.BUILD_LEVEL).filter(({ bid }) => bid === land.id);
    view.getChild('text_build_name').text =
      `${land.name}${TemplateReader.getLanguageById(Text.LEVEL_WORD)}${land.level}`;
    view.getChild('text_build_des').text = land.temBuild?.desc
      ? TemplateReader.getLanguageById(String(land.temBuild.desc))
      : '';
    view.getChild('lod_build_icon').url = ResConfig.getBuildModelUrl(BuildData.instance.m_nSkinID, land.id);
    const list = view.getChild('list_content');
    list.numItems = this.levels.length;
    list.scrollToView(Math.max(land.level - 2, 0), false, true);
  }

  private drawLevel(index: number, row: UiOf<'Home/BuildInfoDialog.list_content_item'>): void {
    const { lv, boom, bid } = this.levels[index];
    row.setPage('c_bg', index % 2);
    const cells = { text_dadian_1: lv, text_dadian_2: boom, text_dadian_3: effectCell(bid, lv) || ' ' };
    for (const [name, value] of Object.entries(cells)) {
      const cell = row.getChild(name as keyof typeof cells);
      cell.text = String(value);
      cell.color = lv === this.land.level ? D.RGB_2 : D.RGB_1;
    }
  }
}

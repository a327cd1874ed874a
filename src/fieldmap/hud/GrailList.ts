import { numberSetting } from '../../core/numberSetting';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiList } from '../../engine/ui/UiList';
import { CharData } from '../../player/CharData';
import { cellOfText } from '../grid';
import type { ManResClass } from '../elements/ManResClass';
import type { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { ElementType, GRAIL_ROW } from '../rules';
import { timeText } from './functions';
import { jumpToCell } from './jumpToCell';
import type { MonsterRow } from './MonsterList';
import { RowStyle } from './RowStyle';

// In the king war, sides get points for the grail while one of their marches carries it. At first the grail waits on its
// cell, until marches can take it.

const OPENS_IN_TEXT = 802049;

/** List of the marches that carry a grail, and of the grail that waits on the map. */
export class GrailList {
  private GrailMarchingInfoArr: MarchingClass[] = [];
  /** The waiting grail, from some time before marches can take it; otherwise empty. */
  private GrailResInfoArr: ManResClass[] = [];

  constructor(readonly list: UiList<MonsterRow>) {
    list.setRenderer(this, this.showGrail);
  }

  /** Lists the marches that carry the grail, and the grail on its cell shortly before marches can take it. */
  update(): void {
    const carriesGrail = ({ holyGrailId }: MarchingClass) => holyGrailId === SysGameConfig.HEGEMONY_GRAIL;
    this.GrailMarchingInfoArr = [...ResouMapData.getMarchingData().values()].filter(carriesGrail);

    const row = TemplateReader.getTemplateById(TemplateReader.HLMAPFACTIONKINGELEMENT, GRAIL_ROW);
    const { x, y } = cellOfText(row?.data ?? '');
    const grail = ResouMapData.getMapResDataToXY(x, y);
    const opensAt = grail?.wildMonsterRefreshTime ?? 0;
    const isWaiting = grail?.ResTM?.type === ElementType.WAR_GRAIL && opensAt > 0;
    const isAnnounced = isWaiting && opensAt - CharData.time <= numberSetting(Setting.GRAIL_NOTICE);
    this.GrailResInfoArr = isAnnounced ? [grail] : [];
    this.list.numItems = this.GrailMarchingInfoArr.length + this.GrailResInfoArr.length;
  }

  /** Draws a row. The marches that carry a grail come first. A tap leads to the grail. */
  private showGrail(index: number, row: MonsterRow): void {
    row.setPage('c_style', RowStyle.GRAIL);
    row.getChild('gp_red').visible = true;
    row.getChild('com_herohead').getChild('lod').url = ResConfig.getUItemIconUrl(SysGameConfig.HEGEMONY_GRAIL);
    row.offAll(this);

    const title = row.getChild('title');
    const time = row.getChild('text_time');
    const march = this.GrailMarchingInfoArr[index];
    const waitingGrail = this.GrailResInfoArr[index - this.GrailMarchingInfoArr.length];
    if (march) {
      title.text = march.playerName;
      time.text = timeText(march.estimateTime - CharData.time);
      row.setPage('c_ani', true);
      row.onClick(this, () => ResouMapData.TiledResInt?.MapMarchingJump(march.heroUIdsStr));
    } else if (waitingGrail) {
      const secondsLeft = waitingGrail.wildMonsterRefreshTime - CharData.time;
      // The player can take the grail as soon as the countdown is over.
      const canBeTaken = secondsLeft <= 0;
      title.text = TemplateReader.getLanguageById(Text.HOLY_GRAIL);
      time.text = canBeTaken
        ? TemplateReader.getLanguageById(Text.OPEN_NOW)
        : TemplateReader.getLanguageById2(OPENS_IN_TEXT, timeText(secondsLeft));
      row.setPage('c_ani', canBeTaken);
      row.onClick(this, jumpToCell, [waitingGrail.point]);
    }
  }
}

import { BattleConfig } from '../../battle/sim/BattleConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { keepRows } from '../../core/keepRows';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { CollectionClass } from '../CollectionClass';
import { cellKey } from '../grid';
import { RESOURCE, ResTypeJudgment } from '../ManResClass';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { cellText } from './marchPanel';
import { ageOf, goToCell } from './places';

const { API } = Proto;
const COUNT_TEXT = 800256;
const BOOKMARK_REPLIES = [
  API.ProtoQinHuangTreasure_TreasureDeleteCollectionInfoReq,
  API.ProtoQinHuangTreasure_TreasureQueryCollectionInfoReq,
  API.ProtoQinHuangTreasure_TreasureCollectionReq,
];

/** Window with the player's bookmarks. */
export class RMapCollection extends QF_Window<'Resource/RMapCollectionPanel'> {
  private _CurrTime = 0;
  private marks: CollectionClass[] = [];

  constructor() {
    super('Resource/RMapCollectionPanel');
    this.view.getChild('lst_Corrlection').setRenderer(this, this.showMark);
    this.view.getChild('btn_log').onClick(this, () => openPanel(PanelManageIdx.RMAP_MEMORABILIA));
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    for (const code of BOOKMARK_REPLIES) GameEventManager.onMsg(code, this, this.redraw);
    this._CurrTime = CharData.time;
    this.marks = [];
    this.redraw();
    return true;
  }

  private redraw(): void {
    const { length } = ResouMapData.CollectionData;
    const { view } = this;
    view.getChild('text_title').text = TemplateReader.getLanguageById2(
      COUNT_TEXT,
      length,
      SysGameConfig.RESOU_MAP_MAX_COLLECTION_NUM,
    );
    this.marks = keepRows(this.marks, ResouMapData.CollectionData, ({ point }) => cellKey(point.x, point.y));
    view.setPage('c_none', this.marks.length ? 0 : 1);
    view.getChild('lst_Corrlection').numItems = this.marks.length;
  }

  private showMark(index: number, row: UiOf<'Resource/RMapCollectionPanel.lst_Corrlection_item'>): void {
    const { ResTM, point, time, monsterName, monsterLeader } = this.marks[index];
    const isBookmarked = ResouMapData.getIsCollection(point);
    row.grayed = !isBookmarked;
    row.getChild('btn_delete').visible = isBookmarked;
    const holder = row.getChild('g_MonsterAin').node;
    holder.removeChildren();
    const isResource = !!ResTM && ResTypeJudgment(ResTM.type) === RESOURCE;
    const ground = ResouMapData.TextureMap.get(ResouMapData.TiledResInt?.getXYZtoImgID(point.x, point.y, 0).id ?? 0);
    let name = monsterName;
    let icon = '';
    if (isResource) [name, icon] = [ResTM.name, ResConfig.getResouResTe(ResTM.pic)];
    else if (monsterLeader) {
      const figure = holder.addChild(new GameAniBase());
      figure.scale.set(0.75);
      figure.setData(monsterLeader, BattleConfig.DIR_BOTTOM, BattleConfig.UNIT_BEHAVIOR_STAND);
    } else [name, icon] = [monsterName || TemplateReader.getHlMapDefineName(ground?.fileName ?? ''), ground?.url ?? ''];
    const [count, unit] = ageOf(this._CurrTime - time / 1000);
    row.getChild('text_name').text = name;
    row.getChild('lod_Icon').url = icon;
    row.getChild('text_time').text = `${count}${TemplateReader.getLanguageById(unit)}`;
    row.getChild('text_point').text = cellText(point);
    const commands = {
      btn_delete: () => ResouMapLogic.sendDeleteCollectionInfo(point),
      btn_c: () => {
        this.closeInterface();
        goToCell(point);
      },
    };
    for (const button of ['btn_delete', 'btn_c'] as const) {
      row.getChild(button).offAll(this);
      row.getChild(button).onClick(this, commands[button]);
    }
  }
}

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
import type { CollectionClass } from '../elements/CollectionClass';
import { cellKey, type Point } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { ResouMapLogic } from '../ResouMapLogic';
import { cellText } from './marchPanel';
import { ageOf, goToCell } from './places';
import { RESOURCE, ResTypeJudgment } from '../elements/elementTypes';

const { API } = Proto;
const COUNT_TEXT = 800256;
const BOOKMARK_REPLIES = [
  API.ProtoQinHuangTreasure_TreasureDeleteCollectionInfoReq,
  API.ProtoQinHuangTreasure_TreasureQueryCollectionInfoReq,
  API.ProtoQinHuangTreasure_TreasureCollectionReq,
];

/** Layer of the map file that contains the kinds of ground. */
const GROUND_LAYER = 0;

interface Appearance {
  name: string;
  icon: string;
  /** Id of the hero who leads the monsters. His animated figure is shown instead of an icon; 0 for none. */
  monster: number;
}

/** Shows the animated figure of a monster, or none. `leader`: id of the monster's hero, 0 for none. */
function showFigure(row: UiOf<'Resource/RMapCollectionPanel.lst_Corrlection_item'>, leader: number): void {
  const figureHolder = row.getChild('g_MonsterAin').node;
  figureHolder.removeChildren();
  if (!leader) return;
  const figure = figureHolder.addChild(new GameAniBase());
  figure.scale.set(0.75);
  figure.setData(leader, BattleConfig.DIR_BOTTOM, BattleConfig.UNIT_BEHAVIOR_STAND);
}

/** What a bookmark shows: the resource or monster on its cell, or the kind of ground if the cell is empty. */
function appearanceOf(bookmark: CollectionClass): Appearance {
  const { ResTM: element, monsterName: name, monsterLeader: monster } = bookmark;
  const isResource = !!element && ResTypeJudgment(element.type) === RESOURCE;
  if (isResource) return { name: element.name, icon: ResConfig.getResouResTe(element.pic), monster: 0 };
  if (monster) return { name, icon: '', monster };
  const ground = groundAt(bookmark.point);
  const nameOfGround = TemplateReader.getHlMapDefineName(ground?.fileName ?? '');
  // The remaining elements of the king war have a name, but no picture of their own.
  return { name: name || nameOfGround, icon: ground?.url ?? '', monster: 0 };
}

/** Picture of the kind of ground on a cell of the displayed map. */
function groundAt({ x, y }: Point) {
  const tile = ResouMapData.TiledResInt?.getXYZtoImgID(x, y, GROUND_LAYER).id ?? 0;
  return ResouMapData.TextureMap.get(tile);
}

/** Window with the player's bookmarks. */
export class RMapCollection extends QF_Window<'Resource/RMapCollectionPanel'> {
  private _CurrTime = 0;
  private listedBookmarks: CollectionClass[] = [];

  constructor() {
    super('Resource/RMapCollectionPanel');
    this.view.getChild('lst_Corrlection').setRenderer(this, this.showBookmark);
    this.view.getChild('btn_log').onClick(this, () => openPanel(PanelManageIdx.RMAP_MEMORABILIA));
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    for (const code of BOOKMARK_REPLIES) GameEventManager.onMsg(code, this, this.redraw);
    this._CurrTime = CharData.time;
    this.listedBookmarks = [];
    this.redraw();
    return true;
  }

  /** Lists the bookmarks. Deleted ones stay in the list, greyed out, so that no row moves under the player's finger. */
  private redraw(): void {
    const { CollectionData: bookmarks } = ResouMapData;
    const { view } = this;
    view.getChild('text_title').text = TemplateReader.getLanguageById2(
      COUNT_TEXT,
      bookmarks.length,
      SysGameConfig.RESOU_MAP_MAX_COLLECTION_NUM,
    );
    this.listedBookmarks = keepRows(this.listedBookmarks, bookmarks, ({ point }) => cellKey(point.x, point.y));
    view.setPage('c_none', !this.listedBookmarks.length);
    view.getChild('lst_Corrlection').numItems = this.listedBookmarks.length;
  }

  /** Draws a bookmark, which the player can delete or visit on the map. */
  private showBookmark(index: number, row: UiOf<'Resource/RMapCollectionPanel.lst_Corrlection_item'>): void {
    const bookmark = this.listedBookmarks[index];
    const { point, time } = bookmark;
    const isDeleted = !ResouMapData.getIsCollection(point);
    row.grayed = isDeleted;
    row.getChild('btn_delete').visible = !isDeleted;
    const { name, icon, monster } = appearanceOf(bookmark);
    showFigure(row, monster);
    const [count, unit] = ageOf(this._CurrTime - time / 1000);
    row.getChild('text_name').text = name;
    row.getChild('lod_Icon').url = icon;
    row.getChild('text_time').text = `${count}${TemplateReader.getLanguageById(unit)}`;
    row.getChild('text_point').text = cellText(point);
    row.getChild('btn_delete').offAll(this);
    row.getChild('btn_delete').onClick(this, () => ResouMapLogic.sendDeleteCollectionInfo(point));
    row.getChild('btn_c').offAll(this);
    row.getChild('btn_c').onClick(this, () => {
      this.closeInterface();
      goToCell(point);
    });
  }
}

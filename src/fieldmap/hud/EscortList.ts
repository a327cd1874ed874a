import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { CharData } from '../../player/CharData';
import type { ManResClass } from '../elements/ManResClass';
import type { MarchingClass } from '../marches/MarchingClass';
import { ResouMapData } from '../ResouMapData';
import { MarchKind } from '../rules';
import { timeText } from './functions';
import { jumpToCell } from './jumpToCell';

type EscortRow = UiComponent<'MainInterface/MainInterface_RMapLeft.list_express_item'>;

/** Kind of the summoned monsters in `SpecialMapResPos`. */
const SUMMONED_MONSTERS = 3;
const SHORT_LEVEL = 'Lv.';
/** Pages of the controller `c_type` of a row. */
enum EscortKind {
  CART,
  MONSTER,
}

/**
 * List of the player's escorts (carts with goods) on the treasure map, and of the monsters that he has called by an item.
 * The king war has neither.
 */
export class EscortList {
  private EscortArr: MarchingClass[] = [];
  private CallMonsterArr: ManResClass[] = [];

  constructor(readonly list: UiList<EscortRow>) {
    list.setRenderer(this, this.showEscort);
  }

  update(): void {
    const isKingWar = !!ResouMapData.TiledResInt?.MapType;
    const isEscort = ({ marchingType }: MarchingClass) => marchingType === MarchKind.ESCORT;
    const calledMonsters = ResouMapData.SpecialMapResPos.get(SUMMONED_MONSTERS)?.values() ?? [];
    this.EscortArr = isKingWar ? [] : ResouMapData.getMyOwnMarchingData().filter(isEscort);
    this.CallMonsterArr = isKingWar ? [] : [...calledMonsters];
    this.list.numItems = this.EscortArr.length + this.CallMonsterArr.length;
    this.list.resizeToFit();
  }

  /** Draws a row. The escorts come first. A tap shows the escort or monster on the map. */
  private showEscort(index: number, row: EscortRow): void {
    row.offAll(this);
    const escort = this.EscortArr[index];
    const monster = this.CallMonsterArr[index - this.EscortArr.length];
    const name = row.getChild('text_name');
    if (escort) {
      const cart = TemplateReader.getTemplateById(TemplateReader.EXPRESS, escort.escortQuality);
      row.setPage('c_type', EscortKind.CART);
      row.setPage('c_attack', escort.isBeAtk);
      name.text = cart?.name ?? '';
      row.getChild('lod_icon').url = ResConfig.getMainInterfaceRes(cart?.picture ?? '');
      row.getChild('com_star').setPage('c_star', escort.escortQuality);
      row.getChild('text_time').text = timeText(escort.estimateTime - CharData.time);
      row.onClick(this, () => ResouMapData.TiledResInt?.MapMarchingJump(escort.heroUIdsStr));
    } else if (monster) {
      row.setPage('c_type', EscortKind.MONSTER);
      row.setPage('c_attack', false);
      name.text = `${monster.monsterName}${SHORT_LEVEL}${monster.monsterLv}`;
      row.getChild('com_herohead').getChild('lod').url = ResConfig.getHeroBustUrl(monster.monsterLeader);
      row.onClick(this, jumpToCell, [monster.point]);
    }
  }
}

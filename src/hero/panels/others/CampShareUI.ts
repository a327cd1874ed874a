import { ResConfig } from '../../../core/ResConfig';
import { splitList, splitPlaces } from '../../../core/splitList';
import { type RowOf, TemplateReader } from '../../../core/TemplateReader';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import { decode } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { CampDetailsProp } from './CampDetailsProp';
import { type CampShareUIData, CampShareUIDetailInfo } from './playerDetails';

/** Preview of a troop type with its best values. The player need not own it. */
export class CampShareUI extends QF_Window<'Hero3/CampInfoPopup'> {
  private readonly details = new CampDetailsProp();

  constructor() {
    super('Hero3/CampInfoPopup');
    this.view.getChild('com_power').visible = false;
  }

  /** Opens the preview of the troop type `record.id`. */
  override onDisplay(record: CampShareUIData): boolean {
    const row = TemplateReader.getTemplateById(TemplateReader.ARMY, record.id);
    if (!row) return false;
    super.onDisplay(record);
    this.setTitle({ strTitle: row.name });
    this.view.getChild('lod_halo').url = ResConfig.getHeroHaloUrl(row.quality);
    this.view.getChild('lod_camp').url = ResConfig.getArmyAllBodyUrl(row.id);
    this.details.show(Object.assign(new CampShareUIDetailInfo(), { resp: previewOf(row) }));
    this.putDetailsIntoList();
    return true;
  }

  /** The list has a single row, which contains all details. */
  private putDetailsIntoList(): void {
    const list = this.view.getChild('list_info');
    list.itemRenderer = (_index: number, cell: UiComponent) => {
      cell.addChild(this.details);
      cell.setSize(this.details.view.width, this.details.view.height);
    };
    list.numItems = 1;
  }
}

/** A troop type at level 1, with the highest refined values and with skills that it can learn. */
function previewOf(row: RowOf<typeof TemplateReader.ARMY>) {
  // An empty message has the default value of each field.
  return Object.assign(decode('ProtoBarracks.SoldierInfo', new Uint8Array()), {
    soldierId: row.id,
    lv: 1,
    star: row.initStar,
    patk: row.patk,
    pdef: row.pdef,
    php: row.pmaxhp,
    phit: row.phit,
    pcrit: row.pcrit,
    skills: learnableSkills(row),
  });
}

/**
 * The skills that troops of this type can have at the same time. `sk1` has groups of skills as "kind,kind|kind,…",
 * `SkNum` says how many skills of each group the troops can have.
 */
function learnableSkills({ sk1, SkNum }: RowOf<typeof TemplateReader.ARMY>): number[] {
  const countPerGroup = splitPlaces(SkNum, '|').map(Number);
  return splitPlaces(sk1, '|').flatMap((group, index) => {
    const kinds = splitList(group).slice(0, countPerGroup[index]);
    // The id of a skill is its kind and two more digits: 01 before its awakening, 02 after it.
    return kinds.map((kind) => 100 * Number(kind) + 1);
  });
}

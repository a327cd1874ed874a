import { splitList } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import type { TempleRefreshPropData } from './records';
import { starText } from './StarTexts';

const TITLE_TEXT = 301008;
const NOT_REACHED_COLOUR = '#87867E';
const REACHED_COLOUR = '#FFF7E7';
const LAST_ORDINARY_STAR = 5;

enum StarRow {
  NOT_REACHED,
  REACHED,
  REACHED_HIGH_STAR,
}

/** Table rows of an artifact's stars, from the first star on. */
function starsOf(artifact: number): RowOf<'TempleWepCLUpgrade'>[] {
  // The table has one row for each star of all artifacts, so its length is more than enough.
  const { length } = TemplateReader.getTemplateArray(TemplateReader.TEMPLEWEPCL_UPGRADE);
  return Array.from({ length }, (_, i) => Artifacts.getTempleUpgrade(artifact, i + 1)[0]).filter(Boolean);
}

/** Lists the attributes that each star of an artifact gives. */
export class TempleRefreshProp extends QF_Window<'Temple/com_upgrade'> {
  private rows: RowOf<'TempleWepCLUpgrade'>[] = [];
  private star = 0;

  constructor() {
    super('Temple/com_upgrade');
    this.view.getChild('lst_propUpgrade').setRenderer(this, this.draw);
  }

  /** Lists the stars of the artifact `record.templeData`, whose attributes apply to one kind of troops. */
  override onDisplay(record: TempleRefreshPropData): boolean {
    super.onDisplay(record);
    const { id: artifact, data: troopKind } = record.templeData;
    this.star = record.templePowerData?.rank ?? 0;
    const troops = TemplateReader.getPropNameByType(troopKind);
    this.view.getChild('text_title').text = TemplateReader.getLanguageById2(TITLE_TEXT, troops);
    this.rows = starsOf(artifact);
    this.view.getChild('lst_propUpgrade').numItems = this.rows.length;
    return true;
  }

  private draw(index: number, row: UiOf<'Temple/com_upgrade.lst_propUpgrade_item'>): void {
    const star = index + 1;
    const isReached = star <= this.star;
    const reachedPage = star > LAST_ORDINARY_STAR ? StarRow.REACHED_HIGH_STAR : StarRow.REACHED;
    row.setPage('c_state', isReached ? reachedPage : StarRow.NOT_REACHED);
    const text = row.getChild('text_prop');
    text.text = splitList(this.rows[index].propertyType).map(starText).join('; ');
    text.color = isReached ? REACHED_COLOUR : NOT_REACHED_COLOUR;
  }
}

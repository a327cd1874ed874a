import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { Page } from '../../ui/framework/Page';
import { type MarchingClass, MarchStatus } from '../MarchingClass';
import { MarchKind } from '../rules';

// Pages of the controller `c_Show` (`MOVES`, `OTHER`, `STATIONED`), then pages of the controller `c_player`.
const MOVES = 0;
const OTHER = 1;
const STATIONED = 2;
const OWN = 0;
const ALLIED = 1;
const FOREIGN = 2;

/** A march on the small map. */
export class SmallMap_MarchingTeam extends Page<'Resource/MarchHeroIconMove'> {
  MarchDartData: MarchingClass | null = null;

  constructor(jump: (heroUids: string) => void) {
    super('Resource/MarchHeroIconMove');
    this.opaque = false;
    this.view.setPivot(0.5, 1, true);
    this.view.onClick(this, () => this.MarchDartData && jump(this.MarchDartData.heroUIdsStr));
  }

  setTeamData(march: MarchingClass, time: number, place: { x: number; y: number }): void {
    this.MarchDartData = march;
    const { view } = this;
    const cart =
      march.marchingType === MarchKind.ESCORT &&
      TemplateReader.getTemplateById(TemplateReader.EXPRESS, march.escortQuality);
    view.getChild('com_hero').getChild('loader_content').url = cart
      ? ResConfig.getMainInterfaceRes(cart.picture)
      : ResConfig.getHeroHeadUrl(march.heroViewId);
    view.setXY(place.x, place.y);
    view.getChild('text_Time').text = TimeUtil.numberToTime(Math.max(0, march.estimateTime - time));
    const isStationed = march.status === MarchStatus.STATIONED;
    view.setPage('c_Show', isStationed ? STATIONED : march.getMarchIsOperational() ? MOVES : OTHER);
    view.setPage('c_player', march.IsMy() ? OWN : march.IsSameLegionOrMy() ? ALLIED : FOREIGN);
  }
}

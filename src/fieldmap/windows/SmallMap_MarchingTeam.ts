/*
 * Draws the figure of one march: a picture, the remaining time, and pages for its activity and
 * owner. `SmallMapMarches` refills it on each update and reuses it for other marches, so
 * `setTeamData` must set everything that depends on the march.
 */
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { Page } from '../../ui/framework/Page';
import type { MarchingClass } from '../marches/MarchingClass';
import { MarchStatus } from '../rules';
import { MarchKind } from '../rules';

/** Pages of the controller `c_Show`. */
enum Activity {
  MOVES,
  OTHER,
  STATIONED,
}

/** Pages of the controller `c_player`. */
enum Owner {
  PLAYER,
  ALLY,
  OTHER,
}

function activityOf(march: MarchingClass): Activity {
  // Tested first, so a stationed march gets its own page even if it also counts as operational.
  if (march.status === MarchStatus.STATIONED) return Activity.STATIONED;
  return march.getMarchIsOperational() ? Activity.MOVES : Activity.OTHER;
}

function ownerOf(march: MarchingClass): Owner {
  if (march.IsMy()) return Owner.PLAYER;
  return march.IsSameLegionOrMy() ? Owner.ALLY : Owner.OTHER;
}

/** A march on the small map. */
export class SmallMap_MarchingTeam extends Page<'Resource/MarchHeroIconMove'> {
  MarchDartData: MarchingClass | null = null;

  constructor(jump: (heroUids: string) => void) {
    super('Resource/MarchHeroIconMove');
    this.opaque = false;
    this.view.setPivot(0.5, 1, true);
    // Reads the march at the time of the tap, because a reused figure may show another one by
    // then.
    this.view.onClick(this, () => this.MarchDartData && jump(this.MarchDartData.heroUIdsStr));
  }

  /** Shows the leader of the march, its remaining time, and its owner. `place`: its position on the small map. */
  setTeamData(march: MarchingClass, time: number, place: { x: number; y: number }): void {
    this.MarchDartData = march;
    const { view } = this;
    const isCart = march.marchingType === MarchKind.ESCORT;
    // False for marches that are no escort; these, and carts without a table row, show the hero's
    // portrait.
    const cart = isCart && TemplateReader.getTemplateById(TemplateReader.EXPRESS, march.escortQuality);
    view.getChild('com_hero').getChild('loader_content').url = cart
      ? ResConfig.getMainInterfaceRes(cart.picture)
      : ResConfig.getHeroHeadUrl(march.heroViewId);
    view.setXY(place.x, place.y);
    // An overdue march shows zero: 100 - 103 gives 0, not -3.
    view.getChild('text_Time').text = TimeUtil.numberToTime(Math.max(0, march.estimateTime - time));
    view.setPage('c_Show', activityOf(march));
    view.setPage('c_player', ownerOf(march));
  }
}

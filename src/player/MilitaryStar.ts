import { guideDone } from '../core/guide';
import { ResConfig } from '../core/ResConfig';
import { Callback } from '../engine/Callback';
import { type UiOf, UiComponent } from '../engine/ui/UiComponent';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import { UiPackage } from '../engine/ui/UiPackage';
import { QF_Window } from '../ui/framework/QF_Window';
import { rankOf, starOf } from './MilitaryLogic';
import { drawProp, rankProps, rankRow, showStars } from './militaryRows';
import type { MilitaryUpgradeParam } from './MilitaryUpgradeParam';

const CLIP_SCALE = 5;

/** Shows a new star or rank, with the old one beside it. */
export class MilitaryStar extends QF_Window<'Bag/com_layer'> {
  private newStar: UiMovieClip | null = null;

  constructor() {
    super('Bag/com_layer', { mode: 'full' });
  }

  /** Shows the old and the new star or rank. The window can be closed when its animation is over. */
  override onDisplay(record: MilitaryUpgradeParam): boolean {
    super.onDisplay(record);
    this.setMaskClick(false);
    const { view } = this;
    const { lastTemID, lastExp, curTemID, curExp } = record;
    view.offAll(this);
    const isNewRank = rankOf(lastTemID) !== rankOf(curTemID);
    view.setPage('c_type', isNewRank);
    view.getChild('ani_flash').playOnce();
    this.showRank(view.getChild('com_rankL'), lastTemID, lastExp);
    this.showRank(view.getChild('com_rankR'), curTemID, curExp);
    const finish = () => {
      view.onClick(this, this.closeInterfaceAndRestore);
      const newStar = starOf(curTemID);
      if (newStar) this.playStar(newStar);
    };
    view.getTransition('ani_up').play(Callback.of(this, finish));
    return true;
  }

  override closeInterfaceAndRestore(): void {
    super.closeInterfaceAndRestore();
    guideDone();
  }

  /** Shows a rank with its stars and attributes, on the left side the old one and on the right side the new one. */
  private showRank(side: UiOf<'Bag/rank_side'>, id: number, exp: number): void {
    side.getChild('lod_rank').url = ResConfig.getMilitaryIcon(rankOf(id));
    side.getChild('text_military').text = rankRow(id)?.name ?? '';
    showStars(side.getChild('com_starMilitary'), id);
    const props = rankProps(id, exp);
    const list = side.getChild('lst_propNow');
    list.itemRenderer = (index: number, item: UiOf<'Bag/rank_prop'>) => drawProp(props[index], item);
    list.numItems = props.length;
  }

  /** Plays an animation on the new star. */
  private playStar(star: number): void {
    const side = this.view.getChild('com_rankR');
    const list = side.getChild('com_starMilitary').getChild('lst_star');
    list.scrollToView(star - 1);
    const starItem = list.getChildAt(star - 1);
    if (!starItem) return;
    const animation = (this.newStar ??= this.createStarAnimation(side));
    const centre = starItem.localToStage(starItem.width / 2, starItem.height / 2);
    const centreInSide = side.stageToLocal(centre.x, centre.y);
    animation.setXY(centreInSide.x, centreInSide.y);
    animation.playOnce();
  }

  private createStarAnimation(parent: UiComponent): UiMovieClip {
    const animation = UiPackage.create('UIAni', 'ani_star_new') as UiMovieClip;
    animation.setPivot(0.5, 0.5, true);
    animation.setScale(CLIP_SCALE, CLIP_SCALE);
    animation.touchable = false;
    parent.addChild(animation);
    return animation;
  }
}

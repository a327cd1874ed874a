import { guideDone } from '../core/guide';
import { ResConfig } from '../core/ResConfig';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiMovieClip } from '../engine/ui/UiMovieClip';
import { UiPackage } from '../engine/ui/UiPackage';
import { QF_Window } from '../ui/framework/QF_Window';
import { rankOf } from './MilitaryLogic';
import { drawProp, rankProps, rankRow, showStars } from './militaryRows';
import type { MilitaryUpgradeParam } from './MilitaryUpgradeParam';

const CLIP_SCALE = 5;

/** Shows a new star or rank, with the old one beside it. */
export class MilitaryStar extends QF_Window<'Bag/com_layer'> {
  private newStar: UiMovieClip | null = null;

  constructor() {
    super('Bag/com_layer', { mode: 'full' });
  }

  override onDisplay(record: MilitaryUpgradeParam): boolean {
    super.onDisplay(record);
    this.setMaskClick(false);
    const { view } = this;
    const { lastTemID, lastExp, curTemID, curExp } = record;
    view.offAll(this);
    view.setPage('c_type', rankOf(lastTemID) === rankOf(curTemID) ? 0 : 1);
    const flash = view.getChild('ani_flash');
    flash.setPlaySettings(0, -1, 1);
    flash.playing = true;
    this.showRank(view.getChild('com_rankL'), lastTemID, lastExp);
    this.showRank(view.getChild('com_rankR'), curTemID, curExp);
    view.getTransition('ani_up').play(
      Callback.of(this, () => {
        view.onClick(this, this.closeInterfaceAndRestore);
        if (curTemID % 100) this.playStar(curTemID % 100);
      }),
    );
    return true;
  }

  override closeInterfaceAndRestore(): void {
    super.closeInterfaceAndRestore();
    guideDone();
  }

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
    const list = this.view.getChild('com_rankR').getChild('com_starMilitary').getChild('lst_star');
    list.scrollToView(star - 1);
    const place = list.getChildAt(star - 1);
    if (!place) return;
    if (!this.newStar) {
      this.newStar = UiPackage.create('UIAni', 'ani_star_new') as UiMovieClip;
      this.newStar.setPivot(0.5, 0.5, true);
      this.newStar.setScale(CLIP_SCALE, CLIP_SCALE);
      this.newStar.touchable = false;
      side.addChild(this.newStar);
    }
    const clip = this.newStar;
    const centre = place.localToStage(place.width / 2, place.height / 2);
    const at = side.stageToLocal(centre.x, centre.y);
    clip.setXY(at.x, at.y);
    clip.visible = true;
    clip.setPlaySettings(
      0,
      -1,
      1,
      0,
      Callback.of(null, () => (clip.visible = false)),
    );
    clip.playing = true;
  }
}

import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitPlaces } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Skeleton } from '../../engine/Skeleton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { MinisterLogic } from '../MinisterLogic';
import { holderName } from './posts';
import { levelsOf, posts, powerRow } from './powers';

const POST_AND_TITLE_TEXT = 110074;
const POWER_TEXT = 110024;
const HOLDER_TINT = '#ffffff';
const VACANT_TINT = '#000000';

/**
 * Shows the holder of a post at court with his figure, his name and his level in the power of the post. A vacant post
 * shows the shadow of a hero.
 */
export class PostHolder {
  private readonly figure = new Skeleton();
  private shownHero = 0;

  constructor(private readonly view: UiOf<'Palace/com_MinisterPower'>) {
    this.figure.label = 'name_skeleton';
    view.getChild('lod_player').node.addChild(this.figure);
  }

  /**
   * Shows a post at court with the figure and the name of its holder, and the stars of the power that he has raised.
   * A vacant post shows a hero of the game.
   */
  draw(post: number): void {
    const { view } = this;
    const { name, desc } = posts()[post - 1];
    const postData = MinisterLogic.inst.getMinisterDataByMinisterID(post);
    const hasHolder = !!postData?.playerUID;
    const isVacant = !hasHolder;
    const namePlate = view.getChild('com_player');
    namePlate.setPage('num', isVacant);
    namePlate.setPage('own', hasHolder && postData.playerUID === CharData.playerUid);
    if (hasHolder) namePlate.title = holderName(postData);
    view.getChild('btn_player_info').visible = hasHolder;
    view.getChild('text_minister_name').text = desc;
    view.getChild('text_desc1').text = TemplateReader.getLanguageById2(POST_AND_TITLE_TEXT, desc, name);
    if (hasHolder) {
      // The figure is the hero whom the holder uses as his portrait.
      const [portraitHero] = postData.playerHeadInfo.split(':');
      this.showFigure(Number(portraitHero), HOLDER_TINT);
    } else {
      // The game's settings list the hero for each vacant post.
      const heroes = splitPlaces(TemplateReader.getGameConfig(Setting.EMPTY_POSTS));
      this.showFigure(Number(heroes[post - 1]), VACANT_TINT);
    }

    const level = powerRow(levelsOf(post).holder);
    const stars = view.getChild('com_minister_star');
    stars.visible = !!level;
    stars.setPage('c_star', level?.star ?? 0);
    view.getChild('text_minister_infor').text = level ? TemplateReader.getLanguageById2(POWER_TEXT, level.name) : '';
  }

  private showFigure(hero: number, tint: string): void {
    this.figure.tint = tint;
    this.figure.visible = hero > 0;
    if (hero === this.shownHero) return;
    this.shownHero = hero;
    if (hero > 0) this.figure.load(ResConfig.getHeroSpineAni(hero));
  }
}

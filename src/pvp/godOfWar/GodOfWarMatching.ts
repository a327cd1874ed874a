/*
 * Plays a search animation that leads to an opponent already stored in `GodOfWarData.inst`;
 * nothing is requested from the server here. One `HeroFigures` is shared by the player's own side
 * and by `MatchShow`, so a single handler can refresh both. Control runs from `onDisplay` through
 * `MatchShow.play` to a callback that closes this dialog and opens the match window, while
 * `onHide` stops both animations and clears the figures.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { unknownPlayers, showSelf } from '../duelists';
import { GodOfWarData } from './GodOfWarData';
import { HeroFigures } from '../HeroFigures';
import { MatchShow } from '../MatchShow';

const FIGURE_SCALE = 1.5;

/** Search animation before a match: a few unknown players pass by, then the opponent appears. */
export class GodOfWarMatching extends QF_Dialog<'Arena/GodLayer'> {
  private readonly figures = new HeroFigures(FIGURE_SCALE);
  private readonly match: MatchShow;

  constructor() {
    super('Arena/GodLayer');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.GOD_OF_WAR_MATCH_BG;
    this.fillScreen(view.getChild('lod_bg'));
    this.match = new MatchShow(view.getChild('lst_chanllenge'), view.getTransition('ani_matching'), this.figures);
  }

  /** Plays the search for the opponent whom the server has found, then opens the window of the match. */
  override onDisplay(): boolean {
    const { enemyInfo: enemy, enemyPower3team, selfScore } = GodOfWarData.inst;
    // Leaves before `super.onDisplay()`, so without an opponent no listener is registered and no
    // animation starts.
    if (!enemy) return false;
    super.onDisplay();
    GameEventManager.on(GameEventType.SKELETON_TEMPLET_COMPLETE, this, () => this.figures.showLoaded());
    showSelf(this.view.getChild('com_player'), this.figures, String(selfScore), GodOfWarData.inst.getselfPower());
    this.view.getTransition('ani_matching2').repeat();
    const opponent = {
      name: enemy.name,
      icon: enemy.icon,
      factionUid: 0,
      power: ComFunConfig.frameValue2(enemyPower3team),
      score: String(enemy.score),
    };
    const openMatch = () => {
      this.closeInterface();
      openPanel(PanelManageIdx.GODOFWAR_MATCHEND);
    };
    // The opponent must come last, because the unknown players are only there to pass by before
    // him.
    this.match.play([...unknownPlayers(), opponent], { showsSearch: true, onFound: openMatch });
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.match.stop();
    this.view.getTransition('ani_matching2').stop();
    this.figures.clear();
  }
}

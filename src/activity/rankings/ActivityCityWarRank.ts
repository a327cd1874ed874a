import { sendGetRankInfo } from './rankingRequests';
import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { type ActivityRankData, onRanking } from '../ActivityRankData';
import type { ActivityRankItem } from '../ActivityRankItem';
import { ActivityWindow } from '../ActivityWindow';
import { timeLeft } from '../timeLeft';
import { drawBoard, drawWinner, unrankedLegion } from './drawBoard';
import { onClickCreateLegion } from './onClickCreateLegion';

const CITY_WAR_HELP_TEXT = 9900207;
/** Index of the tab for legions; the other tab is for players. */
const LEGIONS_TAB = 1;
/**
 * Ids in the table `ActivityDefine` of the first and the second opening of the city wars, which have different help
 * texts.
 */
const CITY_WAR_KINDS = [83, 84];

/** Rankings of players and legions in the city wars. */
export class ActivityCityWarRank extends ActivityWindow<'LegionRank/Win_OpenRank'> {
  protected override readonly ignoresEarlyTaps = true;
  private readonly rankings = new Map<number, ActivityRankData>();

  constructor() {
    super('LegionRank/Win_OpenRank');
    const { view } = this;
    view.getController('c_tab').on('change', this, () => {
      this.binding.refreshView();
      view.getChild('com_board').getChild('lst_rank').scrollToView(0);
    });
    const help = view.getChild('btn_tips1');
    help.onClick(this, () => {
      const kind = CITY_WAR_KINDS.indexOf(Number(this.binding.activity?.temActivityDefine.id));
      explain((CITY_WAR_HELP_TEXT + kind + 1) as TextId, help);
    });
    view.getChild('btn_text').onClick(this, onClickCreateLegion);
  }

  /** Numbers under which the server sends the rankings of the two tabs. */
  private types = ({ temActivityDefine: define }: ActivityInfo) => splitList(define.param).map(Number);

  /** Opens the window, and draws the rankings as soon as the server has sent them. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    this.rankings.clear();
    if (!super.onDisplay(record)) return false;
    onRanking(this, (type, ranking) => {
      this.rankings.set(type, ranking);
      this.binding.refreshView();
    });
    this.requestRankings();
    return true;
  }

  protected override onNewDay(): void {
    this.requestRankings();
  }

  private requestRankings(): void {
    const { activity } = this.binding;
    for (const type of activity ? this.types(activity) : []) sendGetRankInfo(type);
  }

  /** Draws the ranking of players or legions, depending on the selected tab. */
  refresh(activity: ActivityInfo): void {
    const tab = this.view.getController('c_tab').selectedIndex;
    const ranksLegions = tab === LEGIONS_TAB;
    const type = this.types(activity)[tab];
    const ranking = this.rankings.get(type);
    const headOf = (uid: number, head: string) => (uid === CharData.playerUid ? 'own' : head);
    const placed = ({ rank, strPlayerHead, playerUID, kxBlue, aryParam: [name, value] }: ActivityRankItem) => ({
      name,
      value,
      rank,
      kxBlue,
      head: ranksLegions ? undefined : headOf(playerUID, strPlayerHead),
      legion: ranksLegions ? playerUID : undefined,
    });
    const places = ranking?.aryRank.map(placed);
    drawWinner(this.view.getChild('com_winner'), places);

    // The board shows the player himself if he has no entry. The ranking of legions shows his legion.
    const ownWithoutRank = ranksLegions ? unrankedLegion() : null;
    drawBoard(this.view.getChild('com_board'), {
      places,
      own: ranking?.own ? placed(ranking.own) : ownWithoutRank,
      rewardsOf: (place) => TemplateReader.getRankAward(type, place),
    });
  }

  override tick(activity: ActivityInfo): void {
    this.view.getChild('com_board').getChild('text_time').text = timeLeft(activity);
  }
}

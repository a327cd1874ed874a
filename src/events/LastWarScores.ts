import { ComFunConfig } from '../core/ComFunConfig';
import type { UiOf } from '../engine/ui/UiComponent';
import { ResouMapLogic } from '../fieldmap/ResouMapLogic';
import type { ScoreInfo } from '../fieldmap/ScoreInfo';
import type { Family } from '../fieldmap/sides';
import { CharData } from '../player/CharData';
import { CrossServerLogic } from '../pvp/season/CrossServerLogic';

const COLUMNS = [1, 2, 3, 4, 5, 6] as const;
const SCORE_FIELDS = ['ownScore', 'battleScore', 'collectScore', 'boxNum', 'holyGrailScore', 'hunterScore'] as const;
/** Page `c_num` of all players below the first three, who have medals. */
const NO_MEDAL = 4;
/** How a column of the scores is sorted. The values are the pages of the controller `status`. */
enum Sorted {
  NOT,
  HIGHEST_FIRST,
  LOWEST_FIRST,
}

/**
 * Table of the players who fought in the last war between servers, with their scores. A tap on a column sorts them by
 * it.
 */
export class LastWarScores {
  private players: ScoreInfo[] = [];

  constructor(
    private readonly view: UiOf<'AcEvent/Com_KingWar.com_list'>,
    private readonly family: Family,
  ) {
    view.getChild('lis_kingwar').setRenderer(this, this.drawPlayer);
    view.setPage('scope', family - 1);
    this.columnHeads.forEach((head, i) => head.onClick(this, () => this.doResort(i)));
  }

  /** Requests the scores. The reply raises the event `DYNASTY_HISSCORE_UPDATE`. */
  request(): void {
    ResouMapLogic.sendGetFactionKingHisScore(this.family);
  }

  /** Empties the table, until the requested scores arrive. */
  clear(): void {
    this.players = [];
    this.draw();
  }

  /** Shows these players in the given order. */
  show(players: ScoreInfo[]): void {
    this.players = players;
    for (const head of this.columnHeads) head.setPage('status', Sorted.NOT);
    this.draw();
  }

  private draw(): void {
    const hasScores = this.players.length > 0;
    this.view.setPage('type', hasScores);
    this.view.getChild('lis_kingwar').numItems = this.players.length;
  }

  /** Sorts the players by the tapped column: first the highest scores at the top, with the next tap the lowest ones. */
  private doResort(index: number): void {
    const tapped = this.columnHeads[index];
    const wasHighestFirst = tapped.getController('status').selectedIndex === Sorted.HIGHEST_FIRST;
    const order = wasHighestFirst ? Sorted.LOWEST_FIRST : Sorted.HIGHEST_FIRST;
    for (const head of this.columnHeads) head.setPage('status', head === tapped ? order : Sorted.NOT);
    const field = SCORE_FIELDS[index];
    const byScore = (a: ScoreInfo, b: ScoreInfo) => a[field] - b[field];
    this.players = [...this.players].sort((a, b) => (wasHighestFirst ? byScore(a, b) : byScore(b, a)));
    this.draw();
  }

  /** Draws a player of the last war with the flag of his server and his scores. */
  private drawPlayer(index: number, item: UiOf<'AcEvent/Com_KingWar.com_list.lis_kingwar_item'>): void {
    const player = this.players[index];
    item.setPage('c_bg', index % 2);
    item.setPage('my', player.playerUid === CharData.playerUid);
    item.setPage('c_num', Math.min(index, NO_MEDAL));
    item.getChild('text_rank').text = String(index + 1);
    item.getChild('text_player_name').text = player.playerName;
    item.getChild('lod_flag').url = flagUrlOf(player);
    COLUMNS.forEach((column, i) => {
      const score = player[SCORE_FIELDS[i]];
      item.getChild(`text_player_rank${column}`).text = ComFunConfig.frameValue2(score);
    });
  }

  private get columnHeads() {
    return COLUMNS.map((column) => this.view.getChild(`com_player_rank${column}`));
  }
}

/** Flag of a player's server. Servers have flags only during a season (contest of four servers). */
function flagUrlOf({ factionUid: serverId }: ScoreInfo): string {
  const { inst } = CrossServerLogic;
  const flag = inst.isCrossService() ? inst.ServerFlagMap.get(String(serverId))?.flag : '';
  return flag ? `ui://Common/${flag}` : '';
}

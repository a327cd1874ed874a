import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { num } from '../../core/num';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { Messages } from '../../generated/proto/messages';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { medalPage } from '../../ui/widgets/medals';
import { dimFreeRank, drawPlaceLook, showWinner } from '../../ui/widgets/rankingParts';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityArrowLogic as Archery } from '../ActivityArrowLogic';

const RING_TEXT = 1127001;
const SCORE_TEXT = 1127002;
const SECONDS_TEXT = 1127003;
const PLACES = 20;
const MS_PER_SECOND = 1000;

/** Pages of the controller `c_have`. */
enum RankingRow {
  ARCHER,
  NOBODY,
}

/** Shows where the last arrow hit, and the points for it. */
export class ActivityArrowResult extends QF_Window<'Arrow/com_circleCheck'> {
  constructor() {
    super('Arrow/com_circleCheck');
    this.view.onClick(this, this.closeInterface);
  }

  /** Shows the hit on the target, the ring that was hit, the new total score and the aiming time. */
  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const { result: ring, score, useTime, offX, offY } = Archery.shootData;
    const target = view.getChild('com_target');
    const hit = target.getChild('img_heart');
    hit.setXY((target.width - hit.width) / 2 + offX, (target.height - hit.height) / 2 + offY);
    view.getChild('text_num1').text = TemplateReader.getLanguageById2(RING_TEXT, ring);
    // The number of the ring is also the score of the shot.
    view.getChild('text_num2').text = TemplateReader.getLanguageById2(SCORE_TEXT, score, ring);
    view.getChild('text_num3').text = TemplateReader.getLanguageById2(SECONDS_TEXT, useTime / MS_PER_SECOND);
    return true;
  }
}

type Row = UiOf<'Arrow/rank_row'>;
type ArcherEntry = Messages['ProtoActivity.TemplateRank'];
const awardOf = (place: number) => TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_25, place);

/** Parses "name:score:milliseconds". The name may contain colons. */
function readArcher(param: string): { name: string; score: number; time: number } {
  const fields = param.split(':');
  const [score, time] = fields.splice(-2).map(Number);
  return { name: fields.join(':'), score, time };
}

/** Ranking of the archery event. */
export class ActivityArrowRank extends QF_Window<'Arrow/com_paiming'> {
  constructor() {
    super('Arrow/com_paiming');
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.on(GameEventType.ARROW_RANK, this, this.update);
    this.onNewDay();
    this.update();
    return true;
  }

  protected override onNewDay(): void {
    Archery.sendActivityGetArrowRank();
  }

  /** Draws the best archers, and the player's own entry below them. */
  private update(): void {
    const { view } = this;
    const { rankDataArr: archers, ownInfo: ownEntry } = Archery;
    const list = view.getChild('lst_paiming');
    list.setRenderer(this, (index: number, row: Row) => {
      drawArcher(row, index + 1, archers[index]);
      dimFreeRank(row.getChild('text_name'), index < archers.length);
    });
    const isLoading = !archers.length && Requests.isOpen(Proto.API.ProtoActivity_ActivityGetArrowRankReq);
    list.numItems = isLoading ? 0 : PLACES;
    if (!isLoading) showWinner(view.getChild('com_winner'), winnerOf(archers[0]));

    const ownRow = view.getChild('com_mine');
    const ownRank = ownEntry?.rank ?? 0;
    drawArcher(ownRow, ownRank, ownEntry);
    // A player who has not shot yet has no entry, but sees his own name.
    drawPlaceLook(ownRow.getChild('com_place'), { rank: ownRank, portrait: 'own', isOwnRow: true });
    ownRow.getChild('text_name').text = LegionLogic.formatLegionFlagName(
      CharData.charName,
      LegionData.inst.legionFlagName,
    );
  }
}

const portraitOf = ({ playerUid, icon, headFrame }: ArcherEntry) =>
  num(playerUid) === CharData.playerUid ? 'own' : `${icon}:${headFrame || 0}`;

function winnerOf(entry: ArcherEntry | undefined) {
  return entry && { ...readArcher(entry.param), portrait: portraitOf(entry) };
}

/** Draws a row of the ranking, with the reward for its rank. `place` is 0 for a player who is not ranked. */
function drawArcher(row: Row, place: number, entry: ArcherEntry | undefined): void {
  const archer = entry && readArcher(entry.param);
  drawPlaceLook(row.getChild('com_place'), { rank: place, name: archer?.name, portrait: entry && portraitOf(entry) });
  row.setPage('c_num', medalPage(place));
  row.setPage('c_bg', place % 2);
  row.getChild('text_num').text = place > 0 ? String(place) : '--';
  row.setPage('c_have', archer ? RankingRow.ARCHER : RankingRow.NOBODY);
  row.getChild('text_name').text = archer?.name ?? TemplateReader.getLanguageById(Text.NONE_YET);
  row.getChild('text_mark').text = archer ? String(archer.score) : '--';
  const secondsText = (ms: number) => TemplateReader.getLanguageById2(SECONDS_TEXT, ms / MS_PER_SECOND);
  row.getChild('text_time').text = archer ? secondsText(archer.time) : '--';
  fillRewards(row.getChild('lst_rewards'), place > 0 ? awardOf(place) : '');
}

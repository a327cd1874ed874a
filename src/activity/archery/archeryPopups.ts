import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { medalPage } from '../../ui/widgets/medals';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { ActivityArrowLogic as Archery } from '../ActivityArrowLogic';

const RING_TEXT = 1127001;
const SCORE_TEXT = 1127002;
const SECONDS_TEXT = 1127003;
const PLACES = 20;
const SECOND = 1000;

/** Shows where the last arrow hit, and the points for it. */
export class ActivityArrowResult extends QF_Window<'Arrow/com_circleCheck'> {
  constructor() {
    super('Arrow/com_circleCheck');
    this.view.onClick(this, this.closeInterface);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { view } = this;
    const { result, score, useTime, offX, offY } = Archery.shootData;
    const target = view.getChild('com_target');
    const hit = target.getChild('img_heart');
    hit.setXY((target.width - hit.width) / 2 + offX, (target.height - hit.height) / 2 + offY);
    view.getChild('text_num1').text = TemplateReader.getLanguageById2(RING_TEXT, result);
    view.getChild('text_num2').text = TemplateReader.getLanguageById2(SCORE_TEXT, score, result);
    view.getChild('text_num3').text = TemplateReader.getLanguageById2(SECONDS_TEXT, useTime / SECOND);
    return true;
  }
}

type Row = UiOf<'Arrow/rank_row'>;
const awardOf = (place: number) => TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_25, place);

/** Parses "name:score:milliseconds". The name may contain colons. */
function readArcher(param: string): { name: string; score: number; time: number } {
  const fields = param.split(':');
  const [score, time] = fields.splice(-2).map(Number);
  return { name: fields.join(':'), score, time };
}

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

  private update(): void {
    const list = this.view.getChild('lst_paiming');
    list.setRenderer(this, (index: number, row: Row) => drawArcher(row, index + 1, Archery.rankDataArr[index]?.param));
    const isLoading = !Archery.rankDataArr.length && Requests.isOpen(Proto.API.ProtoActivity_ActivityGetArrowRankReq);
    list.numItems = isLoading ? 0 : PLACES;
    const ownEntry = Archery.ownInfo;
    const mine = this.view.getChild('com_mine');
    drawArcher(mine, ownEntry?.rank ?? 0, ownEntry?.param);
    mine.getChild('text_name').text = LegionLogic.formatLegionFlagName(
      CharData.charName,
      LegionData.inst.legionFlagName,
    );
  }
}

function drawArcher(row: Row, place: number, param: string | undefined): void {
  const archer = param ? readArcher(param) : null;
  const medal = row.getChild('com_rank');
  medal.setPage('c_rank', medalPage(place));
  medal.getChild('title').text = place > 0 ? String(place) : '--';
  row.setPage('c_have', archer ? 0 : 1);
  row.getChild('text_name').text = archer?.name ?? TemplateReader.getLanguageById(Text.NONE_YET);
  row.getChild('text_mark').text = archer ? String(archer.score) : '--';
  row.getChild('text_time').text = archer ? TemplateReader.getLanguageById2(SECONDS_TEXT, archer.time / SECOND) : '--';
  fillRewards(row.getChild('lst_rewards'), place > 0 ? awardOf(place) : '');
}

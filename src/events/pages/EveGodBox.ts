import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Proto } from '../../proto/Proto';
import { CharData } from '../../player/CharData';
import { EventPage } from '../EventPage';
import type { EventRecord } from '../eventRows';
import { GodHeroLogic } from '../GodHeroLogic';
import { Legends } from '../godHeroRules';
import { drawBox, type LegendLine } from '../legendLines';
import { boxCountdown, nextBoxes } from '../legendCountdowns';

const HELP_TEXT = 9900242;
/** Pages of `c_state`. */
enum Boxes {
  LISTED,
  NONE,
}

/** Page of the event dialog: the daily reward boxes on the field map. */
export class EveGodBox extends EventPage<'AcEvent/Com_godbox'> {
  /** Time at which the next boxes appear. */
  private nextBoxesTime = 0;

  constructor() {
    super('AcEvent/Com_godbox');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getLegionCustomBg('bg_godbox');
    view.getChild('lst_item').setRenderer(this, this.drawLine);
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  override onDisplay(record?: EventRecord): boolean {
    super.onDisplay(record);
    this.nextBoxesTime = nextBoxes();
    this.countDown();
    GodHeroLogic.sendHeroAttackResetReq(Legends.BOXES);
    GameEventManager.onMsg(Proto.API.ProtoGodHero_TreasureGodHeroGetIntoReq, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.countDown);
    return true;
  }

  /** Lists the boxes on the map. The picture of a box shines as long as there are any. */
  protected update(): void {
    const { view } = this;
    const { length: boxCount } = GodHeroLogic.GodBox;
    view.getChild('lst_item').numItems = boxCount;
    view.setPage('c_state', boxCount ? Boxes.LISTED : Boxes.NONE);
    const shine = view.getChild('com_box').getTransition('ani_open');
    if (!boxCount) shine.stop();
    else if (!shine.playing) shine.repeat();
  }

  private drawLine(index: number, line: LegendLine): void {
    drawBox(line, GodHeroLogic.GodBox[index], () => ManageBasis.PanelManage.hidePanel(PanelManageIdx.AC_EVENT));
  }

  /** Shows the countdown, and requests the new boxes when they appear. */
  private countDown(): void {
    this.view.getChild('text_time').text = boxCountdown();
    if (CharData.time < this.nextBoxesTime) return;
    this.nextBoxesTime = nextBoxes();
    GodHeroLogic.sendHeroAttackResetReq(Legends.BOXES);
  }
}

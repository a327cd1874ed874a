import { keepPlayerEdits } from '../core/keepPlayerEdits';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { availableSigns, pickRandom } from './flags';
import { LegionData } from './LegionData';
import { LegionLogic } from './LegionLogic';

const CITY_PICTURE = [1, 3] as const;

/** Ids of background and sign, and the colour of the sign. */
type Flag = readonly [string, string, string];

/** Editor for background, sign and colour of the legion's flag. */
export class LegionInteriorFlag extends QF_Window<'Legion/LegionInteriorFlag_new'> {
  private readonly cloths = LegionData.getFlagID();
  private readonly signs = LegionData.getFlagIconID();
  private readonly colours = LegionData.getFlagIconColor();
  private lastFlag: Flag = ['', '', ''];

  constructor() {
    super('Legion/LegionInteriorFlag_new');
    const { view } = this;
    view.getChild('lod_flag_bg').url = ResConfig.getLegionBg();
    view.getChild('img_City').url = ResConfig.getCityIcon(...CITY_PICTURE);
    for (const [name, count] of [
      ['com_BgColor', this.cloths.length],
      ['com_IconColor', this.colours.length],
    ] as const) {
      const slider = view.getChild(name);
      slider.min = 1;
      slider.max = count;
      slider.wholeNumbers = true;
      slider.on('change', this, this.update);
    }
    const list = view.getChild('lst_icon');
    list.setRenderer(this, this.drawSign);
    list.on('clickitem', this, this.update);
    view.getChild('btn_dice').onClick(this, this.rollDice);
    view.getChild('btn_sure').onClick(this, this.save);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    // The window may have been closed while the dice were rolling: stop their animation.
    const dice = this.view.getChild('btn_dice').getChild('ani_dice');
    dice.playing = false;
    dice.frame = 0;
    this.enableInput(true);
    this.view.getChild('lst_icon').numItems = this.signs.length;
    this.lastFlag = this.currentFlag;
    this.showFlag(this.lastFlag);
    GameEventManager.on(GameEventType.LEGION_UPDATE, this, this.applyOfficerChange);
    return true;
  }

  /** The legion's current flag. Parts that are no longer offered are replaced by the first one on offer. */
  private get currentFlag(): Flag {
    const [cloth, sign, colour] = LegionData.inst.m_strFlagInfo.split(':');
    const offeredOrFirst = (all: readonly string[], one: string) => (all.includes(one) ? one : all[0]);
    return [offeredOrFirst(this.cloths, cloth), offeredOrFirst(this.signs, sign), offeredOrFirst(this.colours, colour)];
  }

  private applyOfficerChange(): void {
    const { lastFlag: before, currentFlag: flown } = this;
    if (flown.join() === before.join()) return;
    this.lastFlag = flown;
    this.showFlag(keepPlayerEdits(this.chosen, before, flown));
  }

  private showFlag([cloth, sign, colour]: Flag): void {
    const { view } = this;
    view.getChild('com_BgColor').value = 1 + this.cloths.indexOf(cloth);
    view.getChild('com_IconColor').value = 1 + this.colours.indexOf(colour);
    view.getChild('lst_icon').selectedIndex = this.signs.indexOf(sign);
    this.update();
  }

  private drawSign(index: number, item: UiOf<'Legion/LegionInteriorFlag_new.lst_icon_item'>): void {
    const sign = this.signs[index];
    const isReserved = LegionData.isKingFlagIconID(sign) && !LegionData.isKing();
    item.getChild('icon').url = ResConfig.getLegionFlagIcon(sign);
    item.setPage('type', isReserved);
    item.touchable = !isReserved;
  }

  private get chosen(): Flag {
    const { view } = this;
    const at = (value: number) => Math.round(value) - 1;
    return [
      this.cloths[at(view.getChild('com_BgColor').value)],
      this.signs[view.getChild('lst_icon').selectedIndex],
      this.colours[at(view.getChild('com_IconColor').value)],
    ];
  }

  private get flag(): string {
    return this.chosen.join(':');
  }

  private update(): void {
    LegionLogic.updateLeginFlag(this.view.getChild('com_LegionFlag'), this.flag);
    LegionLogic.updateLeginFlag(this.view.getChild('com_LegionFlag_Mp'), this.flag, true);
  }

  private enableInput(touchable: boolean): void {
    for (const name of ['com_BgColor', 'com_IconColor', 'lst_icon', 'btn_dice', 'btn_sure'] as const)
      this.view.getChild(name).touchable = touchable;
  }

  private rollDice(): void {
    const dice = this.view.getChild('btn_dice').getChild('ani_dice');
    this.enableInput(false);
    dice.setPlaySettings(
      0,
      -1,
      1,
      0,
      Callback.of(this, () => {
        this.enableInput(true);
        this.showFlag([pickRandom(this.cloths), pickRandom(availableSigns()), pickRandom(this.colours)]);
      }),
    );
    dice.playing = true;
  }

  private save(): void {
    const before = LegionData.inst.m_strFlagInfo;
    if (this.flag !== before) {
      LegionData.inst.m_strFlagInfo = this.flag;
      GameEventManager.event(GameEventType.LEGION_INTERIOR_FLAG_UPDATE);
      LegionLogic.sendInteriorFlag(this.flag, before);
    }
    this.closeInterface();
  }
}

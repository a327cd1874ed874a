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

/** Arguments of `getCityIcon` for the city behind the flag on the map. */
const CITY_PICTURE = [1, 3] as const;

/** Frames of the clip with the die: at its end, it shows each of its faces in one frame. */
const LAST_DICE_FRAME = 17;
const DICE_FACES = 6;

/** Ids of background and sign, and the colour of the sign. */
type Flag = readonly [string, string, string];

/**
 * Editor for the legion's flag, which has a background, a sign and the sign's colour. It is stored as the ids of these
 * three: "background:sign:colour". Two sliders and the list of signs hold the chosen flag: `showFlag` sets them, and
 * `update` draws the flag after each change. The dice choose a random flag. `save` sends the flag.
 */
export class LegionInteriorFlag extends QF_Window<'Legion/LegionInteriorFlag_new'> {
  private readonly backgrounds = LegionData.getFlagID();
  private readonly signs = LegionData.getFlagIconID();
  private readonly colours = LegionData.getFlagIconColor();
  /** The legion's flag that this window has shown last, to find out what another officer has changed. */
  private lastFlag: Flag = ['', '', ''];

  constructor() {
    super('Legion/LegionInteriorFlag_new');
    const { view } = this;
    view.getChild('lod_flag_bg').url = ResConfig.getLegionBg();
    view.getChild('img_City').url = ResConfig.getCityIcon(...CITY_PICTURE);

    for (const [name, count] of [
      ['com_BgColor', this.backgrounds.length],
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

  /** Shows the legion's current flag. */
  override onDisplay(): boolean {
    super.onDisplay();
    // The window may have been closed while the dice were rolling: stop their animation.
    const dice = this.view.getChild('btn_dice').getChild('ani_dice');
    dice.playing = false;
    dice.frame = LAST_DICE_FRAME;
    this.enableInput(true);

    this.view.getChild('lst_icon').numItems = this.signs.length;
    // `applyOfficerChange` compares with this flag to find out what another officer has changed.
    this.lastFlag = this.currentFlag;
    this.showFlag(this.lastFlag);
    GameEventManager.on(GameEventType.LEGION_UPDATE, this, this.applyOfficerChange);
    return true;
  }

  /** The legion's current flag. Parts that are no longer offered are replaced by the first one on offer. */
  private get currentFlag(): Flag {
    const [background, sign, colour] = LegionData.inst.m_strFlagInfo.split(':');
    const offeredOrFirst = (offered: readonly string[], part: string) => (offered.includes(part) ? part : offered[0]);
    return [
      offeredOrFirst(this.backgrounds, background),
      offeredOrFirst(this.signs, sign),
      offeredOrFirst(this.colours, colour),
    ];
  }

  /** Shows what another officer has changed, except for parts that the player has already changed here. */
  private applyOfficerChange(): void {
    const { lastFlag: flagBefore, currentFlag: flagNow } = this;
    if (flagNow.join() === flagBefore.join()) return;
    this.lastFlag = flagNow;
    this.showFlag(keepPlayerEdits(this.chosenFlag, flagBefore, flagNow));
  }

  /** Sets the sliders and the list of signs to this flag. The sliders count from 1. */
  private showFlag([background, sign, colour]: Flag): void {
    const { view } = this;
    view.getChild('com_BgColor').value = 1 + this.backgrounds.indexOf(background);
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

  /** The flag that the sliders and the list of signs show now. */
  private get chosenFlag(): Flag {
    const { view } = this;
    const indexOf = (sliderValue: number) => Math.round(sliderValue) - 1;
    return [
      this.backgrounds[indexOf(view.getChild('com_BgColor').value)],
      this.signs[view.getChild('lst_icon').selectedIndex],
      this.colours[indexOf(view.getChild('com_IconColor').value)],
    ];
  }

  /** The chosen flag as "background:sign:colour". */
  private get chosenFlagText(): string {
    return this.chosenFlag.join(':');
  }

  /** Draws the chosen flag, as it appears in windows and on the map. */
  private update(): void {
    const isOnMap = true;
    LegionLogic.updateLeginFlag(this.view.getChild('com_LegionFlag'), this.chosenFlagText);
    LegionLogic.updateLeginFlag(this.view.getChild('com_LegionFlag_Mp'), this.chosenFlagText, isOnMap);
  }

  private enableInput(touchable: boolean): void {
    for (const name of ['com_BgColor', 'com_IconColor', 'lst_icon', 'btn_dice', 'btn_sure'] as const)
      this.view.getChild(name).touchable = touchable;
  }

  /** Chooses a random flag after the dice have rolled. Until then the player can change nothing. */
  private rollDice(): void {
    const dice = this.view.getChild('btn_dice').getChild('ani_dice');
    const once = 1;
    const frameOfFace = LAST_DICE_FRAME - Math.floor(Math.random() * DICE_FACES);
    this.enableInput(false);
    dice.setPlaySettings(0, frameOfFace, once, frameOfFace, Callback.of(this, this.chooseRandomFlag));
  }

  private chooseRandomFlag(): void {
    this.enableInput(true);
    this.showFlag([pickRandom(this.backgrounds), pickRandom(availableSigns()), pickRandom(this.colours)]);
  }

  /** Shows the new flag everywhere at once. The old flag returns if the server refuses the new one. */
  private save(): void {
    const oldFlag = LegionData.inst.m_strFlagInfo;
    if (this.chosenFlagText !== oldFlag) {
      LegionData.inst.m_strFlagInfo = this.chosenFlagText;
      GameEventManager.event(GameEventType.LEGION_INTERIOR_FLAG_UPDATE);
      LegionLogic.sendInteriorFlag(this.chosenFlagText, oldFlag);
    }
    this.closeInterface();
  }
}

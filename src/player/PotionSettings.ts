import { GameLocalStorage } from '../core/GameLocalStorage';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import type { PointerInfo } from '../engine/Input';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiOf } from '../engine/ui/UiComponent';
import {
  SWITCHED_OFF,
  SWITCHED_ON,
  SystemConfigurationDefineType as ServerSetting,
} from './SystemConfigurationDefineType';
import { ServerConfiguration } from './ServerConfiguration';

type Item = UiOf<'PlayerHead/setting'>;

const POTIONS_OFF_TEXT = 110276;
const POTION_LIMITS = 801055;
const POTION_KEY = 'Auto_Dring_Bar_Value';
/** Health in per cent below which teams drink a potion, until the player changes it. */
const FIRST_LIMIT = 10;

/**
 * The row of the settings for potions, which teams on the field map drink automatically when their health is low. The
 * player switches this on, sets the health with a slider, and decides whether teams also drink after a defeat.
 */
export class PotionSettings {
  /**
   * Shows whether teams drink potions, below which health, and whether they also do so after a defeat. Each change is
   * sent to the server.
   */
  show(item: Item): void {
    const { settingArray } = ServerConfiguration;
    const limit = settingArray[ServerSetting.useBloodBottleRate];
    showPotionLimit(item, limit);
    const drinkSwitch = item.getChild('com_site1').getChild('btn_music');
    drinkSwitch.selected = limit !== SWITCHED_OFF;
    const defeatSwitch = item.getChild('com_site2').getChild('btn_music');
    defeatSwitch.selected = settingArray[ServerSetting.useBloodBottleType] === SWITCHED_ON;
    const slider = item.getChild('Slider_team');
    const redraw = () => redrawPotions(item);
    redraw();

    for (const part of [drinkSwitch, defeatSwitch, slider]) part.offAll(this);
    drinkSwitch.onClick(this, (event: PointerInfo) => {
      // The row that contains the switch does not get this tap.
      event.stop();
      redraw();
      this.autoDrink(drinkSwitch.selected, slider.value, defeatSwitch.selected);
    });
    defeatSwitch.onClick(this, () => this.defeatSwitchTapped(defeatSwitch));
    slider.on('change', this, redraw);
    slider.on('release', this, () => this.saveLimit(slider.value, drinkSwitch.selected));
  }

  /** Called after each tap on the switch, which is grey while potions are off and must then stay as it was. */
  private defeatSwitchTapped(defeatSwitch: UiButton): void {
    const isLocked = defeatSwitch.grayed;
    // The tap has already changed the switch: change it back.
    if (isLocked) defeatSwitch.selected = !defeatSwitch.selected;
    this.onClickDead(isLocked, defeatSwitch.selected);
  }

  /** Saves below which health in per cent teams drink potions. While potions are off, only this device needs the limit. */
  private saveLimit(limit: number, arePotionsOn: boolean): void {
    GameLocalStorage.setItem(POTION_KEY, limit);
    if (arePotionsOn) ServerConfiguration.setSystemConfiguationReq(ServerSetting.useBloodBottleRate, 100 * limit);
  }

  /** `limit` is in per cent. */
  autoDrink(on: boolean, limit: number, afterDefeat: boolean): void {
    ServerConfiguration.setSystemConfiguationReq(ServerSetting.useBloodBottleRate, on ? 100 * limit : SWITCHED_OFF);
    ServerConfiguration.setSystemConfiguationReq(ServerSetting.useBloodBottleType, afterDefeat);
  }

  /** Changes whether teams also drink potions after a defeat. Locked while potions are off: then a message says so. */
  onClickDead(isLocked: boolean, on: boolean): void {
    if (isLocked) prompt(POTIONS_OFF_TEXT);
    else ServerConfiguration.setSystemConfiguationReq(ServerSetting.useBloodBottleType, on);
  }
}

/** Shows the limit that the slider has now. The switch for defeats is grey while potions are off. */
function redrawPotions(item: Item): void {
  item.getChild('com_site3').getChild('title').text = `${item.getChild('Slider_team').value}%`;
  const arePotionsOn = item.getChild('com_site1').getChild('btn_music').selected;
  item.getChild('com_site2').getChild('btn_music').grayed = !arePotionsOn;
}

/** Shows the health below which teams drink potions. The server has it in ten-thousandths, the slider in per cent. */
function showPotionLimit(item: Item, limit: number): void {
  const [least, most] = TemplateReader.getGameConfig(POTION_LIMITS).split(':').map(Number);
  const slider = item.getChild('Slider_team');
  slider.wholeNumbers = true;
  slider.min = least / 100;
  slider.max = most / 100;
  // While the potions are off, the server has no limit: show the one that the player chose last.
  const hasLimit = limit > SWITCHED_OFF;
  const lastPercent = Number(GameLocalStorage.getItem(POTION_KEY) ?? FIRST_LIMIT);
  slider.value = hasLimit ? limit / 100 : lastPercent;
}

import { ClientVersion } from '../core/ClientVersion';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { PointerInfo } from '../engine/Input';
import type { UiButton } from '../engine/ui/UiButton';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { CharData } from './CharData';
import { PlayerHeadLogic } from './PlayerHeadLogic';
import {
  SWITCHED_OFF,
  SWITCHED_ON,
  SystemConfigurationDefineType as ServerSetting,
} from './SystemConfigurationDefineType';

type Row = RowOf<'PlayerSetting'>;
type Item = UiOf<'PlayerHead/setting'>;
type Operation = 'changeMusicStatus' | 'changeSoundStatus' | 'changeHideVip' | 'changeOccupied' | 'changeStatus';

// Values of switches on the device.
const ON = '1';
const OFF = '2';
/** Events for switches whose effect must be seen at once, by the key under which the device stores the switch. */
const EVENT_BY_KEY: Partial<Record<string, GameEventType>> = {
  showHeadFrame: GameEventType.PLAYER_CHANGE_HIDE_FRAME,
  easymodel: GameEventType.CHANGE_EASY_MODEL,
};
/** Value of `type` in a table row that is a switch. The only other row shows the version. */
const SWITCH_ROW = 1;
/** Pages of the controller `c_type`: what a row shows. */
enum Layout {
  SWITCH,
  VERSION,
  POTIONS,
}
/** Ids of settings for the plots of the field map. They are hidden until the player can occupy plots. */
const PLOT_SETTINGS = [12, 13];
const POTIONS = 13;
const VERSION_TEXT = 106147;
const POTIONS_OFF_TEXT = 110276;
const POTION_LIMITS = 801055;
const POTION_KEY = 'Auto_Dring_Bar_Value';
/** Health in per cent below which teams drink a potion, until the player changes it. */
const FIRST_LIMIT = 10;
const ROW_HEIGHT = 60;
const POTIONS_HEIGHT = 204;

/**
 * The two lists of settings in the profile window, as the table PlayerSetting has them. A row of the table names the
 * function of this class that changes the setting. The row for potions has several controls, see `showPotions`.
 */
export class PlayerSettings {
  private readonly rows = TemplateReader.getTemplateArray('PlayerSetting');
  private shown: [Row[], Row[]] = [[], []];

  constructor(private readonly view: UiOf<'PlayerHead/PlayerHead'>) {
    view
      .getChild('lst_set')
      .setRenderer(this, (index: number, item: Item) => this.onRenderSetting(this.shown[0][index], item));
    view
      .getChild('lst_set2')
      .setRenderer(this, (index: number, item: Item) => this.onRenderSetting(this.shown[1][index], item));
  }

  /** Lists the settings that the player has unlocked. */
  refreshSet(): void {
    const [general, display] = [1, 2].map((tab) => this.rows.filter((row) => row.tab === tab));
    // Clients without payments have only the first two rows, music and sound.
    const offered = SysGameConfig.NOSHOWPAYFLAG ? general.slice(0, 2) : general;
    this.shown = [offered.filter(isOpen), display.filter(isOpen)];
    this.view.getChild('lst_set').numItems = this.shown[0].length;
    this.view.getChild('lst_set2').numItems = this.shown[1].length;
  }

  /** Draws a row: the version of the game, a switch, or the settings for potions, which need a higher row. */
  private onRenderSetting(row: Row, item: Item): void {
    const isForPotions = row.id === POTIONS;
    item.height = isForPotions ? POTIONS_HEIGHT : ROW_HEIGHT;
    item.getChild('btn_music').offAll(this);
    if (row.type !== SWITCH_ROW) {
      item.setPage('c_type', Layout.VERSION);
      item.getChild('title').text = TemplateReader.getLanguageById2(VERSION_TEXT, version());
      return;
    }
    item.setPage('c_type', isForPotions ? Layout.POTIONS : Layout.SWITCH);
    item.getChild('title').text = row.text;
    if (isForPotions) this.showPotions(item);
    else this.showSwitch(row, item);
  }

  /** Shows whether a setting is on. The table row names the function that a tap calls, for example `changeMusicStatus`. */
  private showSwitch(row: Row, item: Item): void {
    const toggle = item.getChild('btn_music');
    const operation = row.data as Operation;
    toggle.selected = this.getBtnStatus(row);
    toggle.onClick(this, () => this[operation]?.(toggle.selected, row.saveData));
  }

  /** Whether a switch is on. The server stores some switches, the device all others. */
  getBtnStatus({ saveData: key, data: operation }: Row): boolean {
    const { settingArray } = PlayerHeadLogic;
    // Music and sound are on until the player turns them off.
    if (key === 'music' || key === 'sound') return GameLocalStorage.getItem(key) !== OFF;
    if (operation === 'changeHideVip') return settingArray[ServerSetting.hideVip] === SWITCHED_ON;
    if (operation === 'changeOccupied') return settingArray[ServerSetting.defaultQHType] === SWITCHED_ON;
    return !!key && GameLocalStorage.getItem(key) === ON;
  }

  // Functions that the table rows name in `data`

  changeMusicStatus(on: boolean, key: string): void {
    GameLocalStorage.setItem(key, on ? ON : OFF);
    QF_SoundManager.musicMuted = !on;
    PlayerHeadLogic.setSystemConfiguationReq(ServerSetting.backgroundMusic, on);
  }

  changeSoundStatus(on: boolean, key: string): void {
    GameLocalStorage.setItem(key, on ? ON : OFF);
    QF_SoundManager.soundMuted = !on;
    PlayerHeadLogic.setSystemConfiguationReq(ServerSetting.backgroundSoundEffect, on);
  }

  changeHideVip(on: boolean): void {
    PlayerHeadLogic.setSystemConfiguationReq(ServerSetting.hideVip, on);
  }

  changeOccupied(on: boolean): void {
    PlayerHeadLogic.setSystemConfiguationReq(ServerSetting.defaultQHType, on);
  }

  /** Changes a switch that only this device uses. */
  changeStatus(on: boolean, key: string): void {
    GameLocalStorage.setItem(key, on ? ON : OFF);
    CharData.readSwitches();
    GameEventManager.event(EVENT_BY_KEY[key] ?? GameEventType.COM_WARN_EFFECT);
  }

  // Potions that teams drink automatically

  /**
   * Shows whether teams drink potions, below which health, and whether they also do so after a defeat. Each change is sent
   * to the server.
   */
  private showPotions(item: Item): void {
    const { settingArray } = PlayerHeadLogic;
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
    if (arePotionsOn) PlayerHeadLogic.setSystemConfiguationReq(ServerSetting.useBloodBottleRate, 100 * limit);
  }

  /** `limit` is in per cent. */
  autoDrink(on: boolean, limit: number, afterDefeat: boolean): void {
    PlayerHeadLogic.setSystemConfiguationReq(ServerSetting.useBloodBottleRate, on ? 100 * limit : SWITCHED_OFF);
    PlayerHeadLogic.setSystemConfiguationReq(ServerSetting.useBloodBottleType, afterDefeat);
  }

  /** Changes whether teams also drink potions after a defeat. Locked while potions are off: then a message says so. */
  onClickDead(isLocked: boolean, on: boolean): void {
    if (isLocked) prompt(POTIONS_OFF_TEXT);
    else PlayerHeadLogic.setSystemConfiguationReq(ServerSetting.useBloodBottleType, on);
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

function isOpen(row: Row): boolean {
  const isForPlots = PLOT_SETTINGS.includes(row.id);
  return CharData.lv >= row.lv && (!isForPlots || FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_OCCUPIED));
}

/** The versions of app, client, pictures and tables. The tables' version is red if the server has another one. */
function version(): string {
  const tables = TemplateReader.getTempVertion() || '0';
  const isCurrent = tables === (SysGameConfig.TempVersion || '0');
  const tablesText = isCurrent ? tables : `[color=${GameDataConfig.RGB_C_RED}]${tables}[/color]`;
  const app = SysGameConfig.ApkVersion || '0';
  const client = ClientVersion.buildVersionClient || '0';
  return [app, client, ResConfig.CURR_VERSION, tablesText].join('.');
}

import { ClientVersion } from '../core/ClientVersion';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { GameLocalStorage } from '../core/GameLocalStorage';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { CharData } from './CharData';
import { PotionSettings } from './PotionSettings';
import { SWITCHED_ON, SystemConfigurationDefineType as ServerSetting } from './SystemConfigurationDefineType';
import { ServerConfiguration } from './ServerConfiguration';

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
const ROW_HEIGHT = 60;
const POTIONS_HEIGHT = 204;

/**
 * The two lists of settings in the profile window, as the table PlayerSetting has them. A row of the table names the
 * function of this class that changes the setting, for example `changeMusicStatus`. Some settings are stored on the
 * device, others on the server. The row for potions has several controls, see `PotionSettings`.
 */
export class PlayerSettings {
  private readonly rows = TemplateReader.getTemplateArray('PlayerSetting');
  /** The rows of both lists. Set by `refreshSet`. */
  private shown: [Row[], Row[]] = [[], []];
  private readonly potions = new PotionSettings();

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
    if (isForPotions) this.potions.show(item);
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
    const { settingArray } = ServerConfiguration;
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
    ServerConfiguration.setSystemConfiguationReq(ServerSetting.backgroundMusic, on);
  }

  changeSoundStatus(on: boolean, key: string): void {
    GameLocalStorage.setItem(key, on ? ON : OFF);
    QF_SoundManager.soundMuted = !on;
    ServerConfiguration.setSystemConfiguationReq(ServerSetting.backgroundSoundEffect, on);
  }

  changeHideVip(on: boolean): void {
    ServerConfiguration.setSystemConfiguationReq(ServerSetting.hideVip, on);
  }

  changeOccupied(on: boolean): void {
    ServerConfiguration.setSystemConfiguationReq(ServerSetting.defaultQHType, on);
  }

  /** Changes a switch that only this device uses. */
  changeStatus(on: boolean, key: string): void {
    GameLocalStorage.setItem(key, on ? ON : OFF);
    CharData.readSwitches();
    GameEventManager.event(EVENT_BY_KEY[key] ?? GameEventType.COM_WARN_EFFECT);
  }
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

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
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { CharData } from './CharData';
import { PlayerHeadLogic } from './PlayerHeadLogic';
import { SWITCHED_ON, SystemConfigurationDefineType as Kept } from './SystemConfigurationDefineType';

type Row = RowOf<'PlayerSetting'>;
type Item = UiOf<'PlayerHead/setting'>;
type Operation = 'changeMusicStatus' | 'changeSoundStatus' | 'changeHideVip' | 'changeOccupied' | 'changeStatus';

const ON = '1';
const OFF = '2';
const EVENT_BY_KEY: Partial<Record<string, GameEventType>> = {
  showHeadFrame: GameEventType.PLAYER_CHANGE_HIDE_FRAME,
  easymodel: GameEventType.CHANGE_EASY_MODEL,
};
const PLOT_SETTINGS = [12, 13];
const POTIONS = 13;
const VERSION_TEXT = 106147;
const POTIONS_OFF_TEXT = 110276;
const POTION_LIMITS = 801055;
const POTION_KEY = 'Auto_Dring_Bar_Value';
const FIRST_LIMIT = 10;
const POTIONS_HEIGHT = 204;

/** The two lists of settings in the profile window, as the table PlayerSetting has them. */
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

  refreshSet(): void {
    const [general, display] = [1, 2].map((tab) => this.rows.filter((row) => row.tab === tab));
    this.shown = [(SysGameConfig.NOSHOWPAYFLAG ? general.slice(0, 2) : general).filter(isOpen), display.filter(isOpen)];
    this.view.getChild('lst_set').numItems = this.shown[0].length;
    this.view.getChild('lst_set2').numItems = this.shown[1].length;
  }

  private onRenderSetting(row: Row, item: Item): void {
    const potions = row.id === POTIONS;
    item.height = potions ? POTIONS_HEIGHT : 60;
    const toggle = item.getChild('btn_music');
    toggle.offAll(this);
    if (row.type !== 1) {
      item.setPage('c_type', 1);
      item.getChild('title').text = TemplateReader.getLanguageById2(VERSION_TEXT, version());
      return;
    }
    item.setPage('c_type', potions ? 2 : 0);
    item.getChild('title').text = row.text;
    if (potions) {
      this.showPotions(item);
      return;
    }
    toggle.selected = this.getBtnStatus(row);
    toggle.onClick(this, () => this[row.data as Operation]?.(toggle.selected, row.saveData));
  }

  getBtnStatus({ saveData, data }: Row): boolean {
    const key = saveData ?? '';
    const stored = key ? GameLocalStorage.getItem(key) : null;
    if (key === 'music' || key === 'sound') return stored !== OFF;
    if (data === 'changeHideVip') return PlayerHeadLogic.settingArray[Kept.hideVip] === SWITCHED_ON;
    if (data === 'changeOccupied') return PlayerHeadLogic.settingArray[Kept.defaultQHType] === SWITCHED_ON;
    return stored === ON;
  }

  // Functions that the table rows name in `data`

  changeMusicStatus(on: boolean, key: string): void {
    GameLocalStorage.setItem(key, on ? ON : OFF);
    QF_SoundManager.musicMuted = !on;
    PlayerHeadLogic.setSystemConfiguationReq(Kept.backgroundMusic, on);
  }

  changeSoundStatus(on: boolean, key: string): void {
    GameLocalStorage.setItem(key, on ? ON : OFF);
    QF_SoundManager.soundMuted = !on;
    PlayerHeadLogic.setSystemConfiguationReq(Kept.backgroundSoundEffect, on);
  }

  changeHideVip(on: boolean): void {
    PlayerHeadLogic.setSystemConfiguationReq(Kept.hideVip, on);
  }

  changeOccupied(on: boolean): void {
    PlayerHeadLogic.setSystemConfiguationReq(Kept.defaultQHType, on);
  }

  changeStatus(on: boolean, key: string): void {
    GameLocalStorage.setItem(key, on ? ON : OFF);
    CharData.readSwitches();
    GameEventManager.event(EVENT_BY_KEY[key] ?? GameEventType.COM_WARN_EFFECT);
  }

  // Potions that teams drink automatically

  private showPotions(item: Item): void {
    const { settingArray } = PlayerHeadLogic;
    const rate = settingArray[Kept.useBloodBottleRate];
    const threshold = item.getChild('com_site1').getChild('btn_music');
    const afterDefeat = item.getChild('com_site2').getChild('btn_music');
    const slider = item.getChild('Slider_team');
    const [least, most] = TemplateReader.getGameConfig(POTION_LIMITS)
      .split(':')
      .map((limit) => Number(limit) / 100);
    threshold.selected = rate !== 1;
    afterDefeat.selected = settingArray[Kept.useBloodBottleType] === SWITCHED_ON;
    slider.wholeNumbers = true;
    slider.min = least;
    slider.max = most;
    slider.value = rate > 1 ? rate / 100 : Number(GameLocalStorage.getItem(POTION_KEY) ?? FIRST_LIMIT);
    const hint = item.getChild('com_site3').getChild('title');
    const follow = () => {
      hint.text = `${slider.value}%`;
      afterDefeat.grayed = !threshold.selected;
    };
    follow();
    for (const part of [threshold, afterDefeat, slider]) part.offAll(this);
    threshold.onClick(this, (event: PointerInfo) => {
      event.stop();
      follow();
      this.autoDrink(threshold.selected, slider.value, afterDefeat.selected);
    });
    afterDefeat.onClick(this, () => {
      if (afterDefeat.grayed) afterDefeat.selected = !afterDefeat.selected;
      this.onClickDead(afterDefeat.grayed, afterDefeat.selected);
    });
    slider.on('change', this, follow);
    slider.on('release', this, () => {
      GameLocalStorage.setItem(POTION_KEY, slider.value);
      if (threshold.selected) PlayerHeadLogic.setSystemConfiguationReq(Kept.useBloodBottleRate, 100 * slider.value);
    });
  }

  autoDrink(on: boolean, limit: number, afterDefeat: boolean): void {
    PlayerHeadLogic.setSystemConfiguationReq(Kept.useBloodBottleRate, on ? 100 * limit : 1);
    PlayerHeadLogic.setSystemConfiguationReq(Kept.useBloodBottleType, afterDefeat);
  }

  onClickDead(closed: boolean, on: boolean): void {
    if (closed) prompt(POTIONS_OFF_TEXT);
    else PlayerHeadLogic.setSystemConfiguationReq(Kept.useBloodBottleType, on);
  }
}

function isOpen(row: Row): boolean {
  return (
    CharData.lv >= row.lv &&
    (!PLOT_SETTINGS.includes(row.id) || FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_OCCUPIED))
  );
}

/** The versions of app, client, pictures and tables. The tables' version is red if the server has another one. */
function version(): string {
  const tables = TemplateReader.getTempVertion() || '0';
  const shown =
    tables === (SysGameConfig.TempVersion || '0') ? tables : `[color=${GameDataConfig.RGB_C_RED}]${tables}[/color]`;
  return [SysGameConfig.ApkVersion || '0', ClientVersion.buildVersionClient || '0', ResConfig.CURR_VERSION, shown].join(
    '.',
  );
}

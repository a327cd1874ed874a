import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { cityName } from '../../core/names';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { stage } from '../../engine/Stage';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { QF_Dialog } from '../../ui/framework/QF_Dialog';
import type { CityCellData } from '../../worldmap/CityCellData';
import { CityState } from '../../worldmap/cityRules';
import { marchOf } from '../auto/slots';
import { HeroState } from '../HeroState';
import { PlayerGroupsData } from '../PlayerGroupsData';
import type { PlayerGroupsItemData } from '../PlayerGroupsItemData';
import { yieldShares } from '../rules';

const HELP_TEXT = 503144;
const SHARES_TEXT = 503143;
const TOTAL_TEXT = 503142;
/** Pages of the controller `c_state` in the row of a group. */
const IN_CITY = 7;
const ELSEWHERE = 8;
/** Page of the controller `c_cost` for rows without a price. */
const NO_PRICE = 0;

/** The player's groups of the automatic city war that wait in a city. */
export function autoGroupsIn(city: CityCellData): PlayerGroupsItemData[] {
  // Each entry is "group uid|hero|name".
  const uids = (city.getMyAutoGropsNum() ?? []).map((entry) => Number(entry.split('|')[0]));
  return uids.flatMap((uid) => PlayerGroupsData.inst.getGroupsByUID(uid) ?? []);
}

/**
 * Panel with the player's groups of the automatic city war that wait in this city, and with their share of the city's
 * yield.
 */
export class CityWarUILogic {
  private readonly com_guajitips = this.ui.getChild('com_guajitips');
  private cityCellData: CityCellData | null = null;
  private atuoCityGroupsArr: PlayerGroupsItemData[] = [];
  private guaji_switch: UiOf<'SceneSwitch/Com_SceneSwitch2'> | null = null;
  private guaji_switch_playing = false;

  constructor(
    private readonly dialog: QF_Dialog,
    private readonly ui: UiOf<'CityWar/CityWarScene.com_ui'>,
  ) {
    this.com_guajitips.getChild('lst_Hangup').setRenderer(this, this.onItemRenderer);
    this.com_guajitips.getChild('btn_help').onClick(this, this.clickGuajiHelp);
    // `GROUPS_UPDATA` is sent before the group changes, so redraw the panel later.
    GameEventManager.on(GameEventType.GROUPS_UPDATA, this, () => timer.callLater(this, this.refreshGuaji));
  }

  init(city: CityCellData | null): void {
    this.cityCellData = city;
  }

  /** Draws the panel, or hides it if no group waits here or the battle has begun. */
  refreshGuaji(): void {
    const { com_guajitips: panel, cityCellData: city } = this;
    panel.visible = !!city && city.getMyAutoGropsNumber() > 0 && city.m_nState < CityState.FOUGHT_FOR;
    if (!city || !panel.visible) return;
    this.atuoCityGroupsArr = autoGroupsIn(city);
    panel.getChild('lst_Hangup').numItems = this.atuoCityGroupsArr.length;
    // Shares of the city's yield that the groups get while they wait here, in hundredths of a percent.
    const waitingGroups = city.getMyLegionAutoGropsNum();
    const { base, legion, crowd } = yieldShares(city.isMyLegion(), waitingGroups, numberSetting);
    const text = TemplateReader.getLanguageById2;
    panel.getChild('text_structure').text = text(SHARES_TEXT, base / 100, legion / 100, crowd / 100);
    panel.getChild('text_percent').text = text(TOTAL_TEXT, (base + legion + crowd) / 100);
  }

  /** Draws a group in the list: its leader, its name, its fatigue, and where it is. */
  private onItemRenderer(index: number, row: UiOf<'CityWar/CityWarScene.com_ui.com_guajitips.lst_Hangup_item'>): void {
    const group = this.atuoCityGroupsArr[index];
    const { curCityId: cityId, curPl: fatigue } = group.autoInfo.autoCityInfo;
    const text = TemplateReader.getLanguageById2;
    row.setPage('c_cost', NO_PRICE);
    row.setPage('c_state', group.nState === HeroState.CITY_AUTO ? IN_CITY : ELSEWHERE);
    row.getChild('loader_content').url = ResConfig.getHeroHeadUrl(group.aryValidHeroID[0]);
    row.getChild('text_teamName').text = group.strName;
    row.getChild('text_tired').text = text(Text.TEAM_FATIGUE, fatigue);
    const isMarching = !!marchOf(group);
    row.getChild('text_teamPosition').text = isMarching ? text(Text.ON_DUTY) : text(Text.AT_PLACE, cityName(cityId));
  }

  clickGuajiHelp(): void {
    openPanel(PanelManageIdx.COMMON_DESCRIPTIONWINDOW, {
      LgID: HELP_TEXT,
      button: this.com_guajitips.getChild('btn_help'),
    });
  }

  /** Darkens the scene for a moment. While the scene is dark, `whenDark` replaces the waiting groups by the battle. */
  guajiSwitchShow(whenDark: () => void): void {
    this.guaji_switch ??= UiPackage.createComponent('SceneSwitch/Com_SceneSwitch2');
    const cover = this.guaji_switch;
    if (!cover || this.guaji_switch_playing) {
      whenDark();
      return;
    }
    cover.touchable = false;
    cover.setSize(stage.width, stage.height);
    this.dialog.addChild(cover);
    this.guaji_switch_playing = true;
    const replaceThenBrighten = () => {
      whenDark();
      cover.getTransition('fadeOut').play(Callback.of(this, this.guajiSwitchFadeOutCom));
    };
    cover.getTransition('fadeIn').play(Callback.of(null, replaceThenBrighten));
  }

  guajiSwitchFadeOutCom(): void {
    this.guaji_switch_playing = false;
    this.guaji_switch?.removeFromParent();
  }
}

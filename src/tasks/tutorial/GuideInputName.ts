import { NAME_RESTRICT } from '../../core/cleanName';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { LanguageConfig } from '../../core/LanguageConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { BagData } from '../../items/BagData';
import { Text } from '../../core/texts';
import { LoginLogic } from '../../net/LoginLogic';
import { CharData } from '../../player/CharData';
import { PlayerHeadLogic } from '../../player/PlayerHeadLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import type { GuideInputNameData } from './GuideInputNameData';
import { GuideLogic } from './GuideLogic';
import { countsWide, isFittingName, randomName } from './playerNames';

const NO_NAME_TEXT = 1010020;
const RULE_TEXT = 1106154;
const WIDE_RULE_TEXT = 1106148;

/**
 * Hero who speaks in the tutorial. The player can't choose her portrait, because he would then seem to talk to himself.
 */
const TEACHER = 1003;

/** Opacity of the dark layer behind the window if the opener does not give one. */
const DEFAULT_MASK_ALPHA = 0.8;

/** Pages of the controller `c_cost`. */
enum NamePage {
  PORTRAITS,
  PRICE,
}

/**
 * Window in which the player chooses his name: once in the tutorial, together with his portrait, and later only by
 * using an item. The window suggests random names. `changeSuccess` closes it when the server has accepted the name.
 */
export class GuideInputName extends QF_Window<'Guide/GuideInputName'> {
  private record: GuideInputNameData | null = null;
  private readonly input = this.view.getChild('text_input');
  /** Heroes whose portrait the player can choose. */
  private portraitHeroes: number[] = [];

  constructor() {
    super('Guide/GuideInputName');
    const { view } = this;
    this.input.restrict = NAME_RESTRICT;
    const { PLAYER_NAME_LENGTH_MIN: least, PLAYER_NAME_LENGTH_MAX: most } = LanguageConfig;
    this.input.maxLength = most;
    view.getChild('text_rule').text = TemplateReader.getLanguageById2(
      countsWide() ? WIDE_RULE_TEXT : RULE_TEXT,
      least,
      most,
    );
    view.getChild('lod_bg').url = ResConfig.NAMING_BG;
    view.getChild('lst_head').setRenderer(this, (index: number, item: UiOf<'Guide/GuideInputName.lst_head_item'>) => {
      item.getChild('lod_icon').url = ResConfig.getHeroHeadUrl(this.portraitHeroes[index]);
    });
    view.getChild('btn_ok').onClick(this, this.onClickOK);
    view.getChild('btn_dice').onClick(this, this.onClickDice);
    this.input.on('enter', this, this.onClickOK);
  }

  /** Opens the window with a random name. In the tutorial, the player can't close it, and also chooses a portrait. */
  override onDisplay(record: GuideInputNameData | null = null): boolean {
    super.onDisplay(record);
    this.record = record;
    const inTutorial = SysGameConfig.GUIDE_ONGOING;
    log('sd-显示取名弹框');
    this.setMaskClick(!inTutorial);
    this.setMaskAlpha(record ? record.maskAlpha / 100 : DEFAULT_MASK_ALPHA);
    const { view } = this;
    view.getChild('com_window').getChild('btn_close').visible = !inTutorial;
    view.setPage('c_cost', inTutorial ? NamePage.PORTRAITS : NamePage.PRICE);

    const heroIds = Object.values(HeroData.getHero()).map(({ id }) => id);
    this.portraitHeroes = heroIds.filter((id) => id !== TEACHER);
    const portraits = view.getChild('lst_head');
    portraits.numItems = this.portraitHeroes.length;
    portraits.selectedIndex = this.portraitHeroes.indexOf(CharData.getHeadId);
    this.showPrice();

    // Unblocks taps: the tutorial blocks them between two steps.
    GameEventManager.event(GameEventType.GUIDE_HIDE_MASK);
    // Removes old data that the device has stored under the id of a new player. Above level 1, nothing is removed.
    GameLocalStorage.clearByPlayerUid(CharData.playerUid);
    // `clearByPlayerUid` may have removed the number of logins. A player in the tutorial has logged in for the first
    // time.
    if (inTutorial) GameLocalStorage.setItem(LoginLogic.PLAYER_LOGIN_NUM, 1);

    GameEventManager.on(GameEventType.PLAYER_NAME_CHANGE_SUCCESS, this, this.changeSuccess);
    this.input.editable = !CharData.isDisableTextFun();
    this.suggestName();
    return true;
  }

  /** Focuses the field, so that typing replaces the suggested name. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    this.input.focus();
  }

  /** Shows the item that a new name costs, and how many of it the player has. */
  private showPrice(): void {
    const item = GameDataConfig.RESOURCE_ID_CHANGE_NAME;
    const cost = this.view.getChild('com_cost');
    cost.icon = ComFunConfig.getIconUrl(item);
    cost.title = ComFunConfig.frameColorCurrAndNeed3(BagData.inst.getItemNum(item), 1);
  }

  protected override belongingsChanged(): void {
    this.showPrice();
  }

  /** Suggests a random name without forbidden words. */
  private suggestName(): void {
    this.input.suggest(randomName());
    log('sd-取名弹框-随机名字');
  }

  onClickDice(): void {
    this.suggestName();
  }

  /** Sends the name and, in the tutorial, the portrait. */
  onClickOK(): void {
    const name = this.input.text;
    if (!name) {
      prompt(NO_NAME_TEXT);
      return;
    }
    if (!isFittingName(name)) {
      prompt(Text.NAME_LENGTH);
      return;
    }
    const portrait = this.portraitHeroes[this.view.getChild('lst_head').selectedIndex];
    if (SysGameConfig.GUIDE_ONGOING && portrait) PlayerHeadLogic.changeHead(portrait);
    GuideLogic.doSendRegisterName(name);
  }

  /** The server has accepted the name: continues with what has opened the window. */
  changeSuccess(): void {
    const { record } = this;
    this.closeInterface();
    record?.successCallback?.run();
    record?.nextCallback?.run();
  }

  /** The window stays open until the player has a name. */
  override closeInterface(): void {
    if (CharData.charName) super.closeInterface();
  }

  override onHide(): void {
    log('sd-取名弹框关闭-取名完成');
    super.onHide();
  }
}

/** Reports what the player does in the tutorial. */
const log = (line: string) => SysGameConfig.GUIDE_ONGOING && ManageBasis.PlayerLogic.sendPlayerLogPanel(line);

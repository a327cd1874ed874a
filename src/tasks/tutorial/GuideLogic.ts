import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { currentGuideStep } from '../../core/guide';
import { hostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { prompt } from '../../core/prompt';
import { Requests, Wait } from '../../core/Requests';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { RowOf, TemplateReader } from '../../core/TemplateReader';
import { UserUploadDataType } from '../../platform/UserUploadDataType';
import { Proto, type Reply } from '../../proto/Proto';

const { API } = Proto;
const NAME_CHANGED_TEXT = 105449;
/** Most characters of a name that a player chooses. */
const LONGEST_OWN_NAME = 30;
/** Some platforms give new players a default name, which is longer than any name that a player can choose. */
const isDefaultName = (name: string) => name.length > LONGEST_OWN_NAME;

export type GuideRow = RowOf<typeof TemplateReader.GUIDE>;

/** Saves the progress of the tutorial on the server, and changes the player's name. */
export class GuideLogic {
  /** Whether a main mission can be claimed. */
  static isShowRedPoint = false;

  static setRedPoint(shown: boolean): void {
    GuideLogic.isShowRedPoint = shown;
    GameEventManager.event(GameEventType.GUIDE_MISSION_RED_UPDATE, shown);
  }

  /**
   * Reports a finished step of the tutorial to the server. If the step is a save point, the tutorial resumes there
   * after the next login, unless `setStep` is false.
   */
  static senRecord(row: GuideRow, setStep = true): void {
    const { CharData, SdkProcess } = ManageBasis;
    const isSavePoint = row.record > 0;
    const isNewSavePoint = isSavePoint && !CharData.GuideDone.includes(String(row.step));
    if (isNewSavePoint) {
      CharData.GuideDone.push(String(row.step));
      if (setStep) CharData.GuideStep = row.step;
    }
    if (row.action === 'BeginnersGuideOver') SdkProcess.UserUploadData(UserUploadDataType.BEGINNERS_GUIDE);
    GuideLogic.saveStep(row.step);
  }

  /** Reports a finished step to the server. If the step is a save point, the next login reads it there. */
  static saveStep(guideStep: number): void {
    Requests.send(API.ProtoPlayer_PlayerSaveGuideStepReq, { guideStep });
  }

  /** Sends the name that the player has chosen. Some platforms check it themselves before. */
  static doSendRegisterName(name: string): void {
    if (typeof hostPage.checkSDKFilterDirtyWords === 'function')
      hostPage.checkSDKFilterDirtyWords(name, GuideLogic.sendRegisterName);
    else GuideLogic.sendRegisterName(name);
  }

  static sendRegisterName(this: void, name: string): void {
    Requests.send(
      API.ProtoPlayer_PlayerModifyNameReq,
      { name },
      { once: true, wait: Wait.CIRCLE, guide: currentGuideStep() },
    );
  }

  /** The server has accepted the player's new name. */
  static recvRegisterName({ name }: Reply<'ProtoPlayer_PlayerModifyNameReq'>): void {
    if (!name) return;
    const { CharData, DataStatistics, SdkProcess } = ManageBasis;
    const oldName = CharData.charName;
    if (oldName && !SysGameConfig.GUIDE_ONGOING) prompt(NAME_CHANGED_TEXT);
    CharData.charName = name;
    GameEventManager.event(GameEventType.PLAYER_NAME_CHANGE_SUCCESS);
    DataStatistics.ChangeName();
    const isFirstOwnName = isDefaultName(oldName);
    SdkProcess.UserUploadData(isFirstOwnName ? UserUploadDataType.CREATE_NAME : UserUploadDataType.CHANG_NAME);
  }
}

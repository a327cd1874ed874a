import { GameEventManager } from '../core/GameEventManager';
import { Proto, type Reply } from '../proto/Proto';
import { Requests } from '../core/Requests';
import { SWITCHED_OFF, SWITCHED_ON } from './SystemConfigurationDefineType';

/**
 * Settings that the server stores for the player, so that they are the same on all of his devices. Windows change them
 * by `setSystemConfiguationReq`, and read them in `settingArray` after the reply.
 */
export class ServerConfiguration {
  /** Values by setting (`SystemConfigurationDefineType`). Switches are 2 for on and 1 for off. */
  static settingArray: Record<number, number> = {};

  static clearData(): void {
    ServerConfiguration.settingArray = {};
  }

  static sendSysConfigurationReq(): void {
    Requests.send(Proto.API.ProtoServer_SystemConfigurationReq);
  }

  static recvSystemConfigurationResp(reply: Reply<'ProtoServer_SystemConfigurationReq'>): void {
    for (const entry of reply?.systemConfiguration ?? []) ServerConfiguration.storgeStatue(entry);
    GameEventManager.eventMsg(Proto.API.ProtoServer_SystemConfigurationReq);
  }

  static setSystemConfiguationReq(defineType: number, status: boolean | number): void {
    const switchState = status ? SWITCHED_ON : SWITCHED_OFF;
    const checkStatus = typeof status === 'boolean' ? switchState : status;
    Requests.send(Proto.API.ProtoServer_SetSystemConfigurationReq, { defineType, checkStatus });
  }

  static getSystemCofiguationResq(reply: Reply<'ProtoServer_SetSystemConfigurationReq'>): void {
    if (reply?.systemConfiguration) ServerConfiguration.storgeStatue(reply.systemConfiguration);
    GameEventManager.eventMsg(Proto.API.ProtoServer_SetSystemConfigurationReq);
  }

  /** Stores a setting with the value that the server has. */
  private static storgeStatue(entry: { defineType: number; checkStatus: number }): void {
    ServerConfiguration.settingArray[entry.defineType] = entry.checkStatus;
  }
}

import type { UserUploadDataType } from './UserUploadDataType';

export class QF_SdkProcess {
  private static _inst: QF_SdkProcess | null = null;

  static get inst(): QF_SdkProcess {
    return (QF_SdkProcess._inst ??= new QF_SdkProcess());
  }

  JsSuccess(): void {}

  GameInitCom(): void {}

  webGameInitCom(): void {}

  getSdkStatus(): boolean {
    return false;
  }

  ChangeFlashText(_text: string): void {}

  ChangeFlashProgress(_percent: number): void {}

  HideSplash(): void {}

  GetResourcesVersion(): number {
    return 0;
  }

  SetResourcesVersion(_version: number): void {}

  UserUploadData(_kind: UserUploadDataType, _taskName = ''): void {}

  RestartUpdate(): void {}

  alertGlobalError(_message: string, _address: string, _line = 0): void {}

  /** Whether the host page took the panel over. */
  sdkInterceptPanel(_panelId: number, _activityId: number): boolean {
    return false;
  }
}

import { ManageBasis } from '../../core/ManageBasis';
import { report } from '../../engine/report';

/** Runs code of a panel. An error is reported and does not stop the client. Returns false after an error. */
export function guardPanel<T>(id: number, failure: string, run: () => T): T | false {
  try {
    return run();
  } catch (error) {
    report(`${failure} id:${id}`, error);
    const { message, stack } = error as Error;
    ManageBasis.SdkProcess?.alertGlobalError(message, stack ?? '', 0);
    return false;
  }
}

/*
 * Builds the one object through which the host's parts and its pages reach all operations. Each
 * factory receives main and returns its operations, which are spread into a single flat object.
 * The operations find each other through main.bridge, so a factory may use it only inside its
 * operations, not while it is being built. What a factory reads at once, as downloadOperations
 * does with localSetting, must already be set on main.
 */
import type { MainLogic } from '../../main-logic';
import { applicationOperations } from './application';
import { browserWindowOperations } from './browser-windows';
import { captureOperations } from './capture';
import { chooserOperations } from './choosers';
import { clipboardOperations } from './clipboard';
import { closeBlockOperations } from './close-blocks';
import { cookieOperations } from './cookies';
import { downloadOperations } from './downloads';
import { fileOperations } from './files';
import { hotkeyOperations } from './hotkeys';
import { installerOperations } from './installers';
import { languageOperations } from './language';
import { loginOperations } from './login';
import { meetingOperations } from './meetings';
import { miniAppOperations } from './mini-apps';
import { msgBoxOperations } from './msgbox';
import { picPreviewOperations } from './pic-preview';
import { printOperations } from './print';
import { requestOperations } from './requests';
import { screenSourceOperations } from './screen-sources';
import { screenshotOperations } from './screenshot';
import { secretOperations } from './secrets';
import { windowOperations } from './windows';

/** Every operation by its name. A family of operations is a file here and a line below. */
export function createBridge(main: MainLogic) {
  // Names must be unique across the families, since a later spread replaces an earlier operation
  // of the same name. Being here does not open an operation to the channels of dispatch.ts, which
  // also require its name in an allow list.
  return {
    ...applicationOperations(main),
    ...browserWindowOperations(main),
    ...captureOperations(main),
    ...chooserOperations(main),
    ...clipboardOperations(main),
    ...closeBlockOperations(main),
    ...cookieOperations(main),
    ...downloadOperations(main),
    ...fileOperations(main),
    ...hotkeyOperations(main),
    ...installerOperations(),
    ...languageOperations(main),
    ...loginOperations(main),
    ...meetingOperations(main),
    ...miniAppOperations(main),
    ...msgBoxOperations(main),
    ...picPreviewOperations(main),
    ...printOperations(),
    ...requestOperations(main),
    ...screenSourceOperations(),
    ...screenshotOperations(main),
    ...secretOperations(main),
    ...windowOperations(main),
  };
}

/**
 * Taken from the object itself, so a new operation is typed without a second declaration.
 */
export type Bridge = ReturnType<typeof createBridge>;

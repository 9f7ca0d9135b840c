/**
 * Writes large byte arrays into three files of the page's private file system ("slots"), where the host reads them. For
 * frames of video this is many times as fast as the socket.
 */

/** `bytes` comes back with the report, so that its memory can be used again. */
export type SlotOrder = { slot: number; bytes: Uint8Array<ArrayBuffer> };
export type SlotReport = { marks: string[] } | { written: boolean; bytes: Uint8Array<ArrayBuffer> };

declare global {
  /** TypeScript's types for pages don't have this, since only workers can call it. */
  interface FileSystemFileHandle {
    createSyncAccessHandle(options: { mode: 'readwrite-unsafe' }): Promise<{
      write(bytes: Uint8Array, options: { at: number }): number;
    }>;
  }
}

/**
 * The worker's whole code. It is sent there as text, so it can't use anything outside itself. First it writes marks at
 * the beginnings of the files, by which the host finds them.
 */
export async function slotWorker(): Promise<void> {
  const report = (report: SlotReport, transfer: Transferable[] = []) => postMessage(report, { transfer });
  const marks = Array.from({ length: 3 }, () => crypto.randomUUID());
  const open = async (mark: string, slot: number) => {
    const folder = await navigator.storage.getDirectory();
    const handle = await folder.getFileHandle(`slot-${slot}`, { create: true });
    // The worker of a page that is being closed may still have the file open.
    const file = await handle.createSyncAccessHandle({ mode: 'readwrite-unsafe' });
    file.write(new TextEncoder().encode(mark), { at: 0 });
    return file;
  };
  const files = await Promise.all(marks.map(open)).catch((error) =>
    console.warn('There are no files for large messages, which now take longer:', error),
  );
  if (!files) return;

  addEventListener('message', ({ data: { slot, bytes } }: MessageEvent<SlotOrder>) => {
    let written = false;
    try {
      written = files[slot]?.write(bytes, { at: 0 }) === bytes.length;
    } catch (error) {
      console.warn('A file for large messages can’t be written:', error);
    }
    report({ written, bytes }, [bytes.buffer]);
  });
  report({ marks });
}

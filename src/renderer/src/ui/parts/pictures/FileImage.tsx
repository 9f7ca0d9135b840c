/** Pictures of the user's own files that are no media of the project: shown as the files are now. */

import { type ComponentProps, useEffect, useState } from 'react';
import { assetUrl, timeOfFile } from '#window/state/store.ts';

/** The file's address, which is another one once it has changed. */
export function useFileUrl(path: string): string {
  const [modified, setModified] = useState<number>();
  useEffect(() => {
    const look = async () => setModified(await timeOfFile(path));
    look();
    addEventListener('focus', look);
    return () => removeEventListener('focus', look);
  }, [path]);
  return assetUrl({ path, modified });
}

export function FileImage({ path, alt, ...rest }: Omit<ComponentProps<'img'>, 'src'> & { path: string }) {
  return <img src={useFileUrl(path)} alt={alt} {...rest} />;
}

/** Pictures from files that are no media of the project. They follow the file when it changes. */

import { type ComponentProps, useEffect, useState } from 'react';
import { assetUrl, timeOfFile } from '#window/state/store.ts';

/** The file's URL, which changes whenever the file does. */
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

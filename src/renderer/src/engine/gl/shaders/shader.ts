/** What all shaders share: the quad that they draw, and the declarations of their uniforms. `Gpu` compiles them. */

export type Shader<Name extends string> = {
  vertex: string;
  /** Without its head and the declarations of its uniforms. */
  fragment: string;
  /** The GLSL type of every uniform. */
  uniforms: Record<Name, string>;
  /** The texture unit of every sampler. */
  units: Partial<Record<Name, number>>;
  /** Uniforms that are constants of zero in this variant, so that the compiler removes what they switch on. */
  without?: Name[];
};

/**
 * The quad covers the whole target until a pass sets `uMatrix`. The picture's bottom left corner has the texture
 * coordinates (0, 0).
 */
export const QUAD_VERTEX = `#version 300 es
layout(location = 0) in vec2 aPos;
uniform mat3 uMatrix;
out vec2 vUv;

void main() {
  vUv = aPos * 0.5 + 0.5;
  gl_Position = vec4((uMatrix * vec3(aPos, 1.0)).xy, 0.0, 1.0);
}
`;

export const WHOLE_TARGET = new Float32Array([1, 0, 0, 0, 1, 0, 0, 0, 1]);

export function fragmentSource({ uniforms, fragment, without = [] }: Shader<string>): string {
  const declarations = Object.entries(uniforms).map(([name, type]) =>
    without.includes(name) ? `const ${type} ${name} = ${type}(0);` : `uniform ${type} ${name};`,
  );
  return [FRAGMENT_HEAD, ...declarations, fragment].join('\n');
}

const FRAGMENT_HEAD = `#version 300 es
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler3D;
in vec2 vUv;
out vec4 outColor;
`;

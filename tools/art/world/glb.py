"""Writes binary glTF 2.0, exactly as the game reads it: named nodes, one primitive for each material, in order."""
import io
import json
import struct
from pathlib import Path

import numpy as np

FLOAT, U8, U16, U32 = 5126, 5121, 5123, 5125
CODES = {np.dtype('f4'): FLOAT, np.dtype('u1'): U8, np.dtype('u2'): U16, np.dtype('u4'): U32}
SHAPES = {(): 'SCALAR', (2,): 'VEC2', (3,): 'VEC3', (4,): 'VEC4', (16,): 'MAT4'}
VERTICES, INDICES = 34962, 34963
NEAREST, NEAREST_MIPMAP_NEAREST, REPEAT, CLAMP = 9728, 9984, 10497, 33071


class Model:
    def __init__(self):
        self.data = bytearray()
        self.json = {'asset': {'version': '2.0'}, 'scene': 0, 'scenes': [{'nodes': []}]}

    def add(self, kind, record):
        """Appends a record to one of the file's lists and gives its index."""
        items = self.json.setdefault(kind, [])
        items.append(record)
        return len(items) - 1

    def view(self, data, target=None):
        self.data += bytes(-len(self.data) % 4)
        record = {'buffer': 0, 'byteOffset': len(self.data), 'byteLength': len(data)}
        if target:
            record['target'] = target
        self.data += data
        return self.add('bufferViews', record)

    def numbers(self, values, target=None, normalized=False, bounds=False):
        values = np.ascontiguousarray(values)
        record = {'bufferView': self.view(values.tobytes(), target), 'componentType': CODES[values.dtype],
                  'count': len(values), 'type': SHAPES[values.shape[1:]]}
        if normalized:
            record['normalized'] = True
        if bounds:
            record['min'] = np.atleast_1d(values.min(0)).tolist()
            record['max'] = np.atleast_1d(values.max(0)).tolist()
        return self.add('accessors', record)

    def material(self, name, image=None, color=(1, 1, 1, 1), blend=False, wrap=True):
        """A matte material. Its picture is embedded and read without smoothing."""
        surface = {'metallicFactor': 0, 'roughnessFactor': 1}
        if tuple(color) != (1, 1, 1, 1):
            surface['baseColorFactor'] = [round(float(c), 5) for c in color]
        if image is not None:
            png = io.BytesIO()
            image.save(png, 'PNG', optimize=True)
            source = self.add('images', {'name': name, 'mimeType': 'image/png', 'bufferView': self.view(png.getvalue())})
            edge = REPEAT if wrap else CLAMP
            sampler = {'magFilter': NEAREST, 'minFilter': NEAREST_MIPMAP_NEAREST, 'wrapS': edge, 'wrapT': edge}
            samplers = self.json.setdefault('samplers', [])
            if sampler not in samplers:
                samplers.append(sampler)
            texture = self.add('textures', {'source': source, 'sampler': samplers.index(sampler)})
            surface['baseColorTexture'] = {'index': texture}
        record = {'name': name, 'pbrMetallicRoughness': surface}
        if blend:
            record['alphaMode'] = 'BLEND'
        return self.add('materials', record)

    def mesh(self, name, surfaces):
        """surfaces: (attributes, triangles, material) in the order in which the game counts them."""
        primitives = []
        for attributes, triangles, material in surfaces:
            small = len(attributes['POSITION']) < 65536
            found = {}
            for key, values in attributes.items():
                packed = values.dtype != np.float32 and key != 'JOINTS_0'
                found[key] = self.numbers(values, VERTICES, packed, key == 'POSITION')
            indices = np.asarray(triangles).reshape(-1).astype('u2' if small else 'u4')
            primitives.append({'attributes': found, 'indices': self.numbers(indices, INDICES), 'material': material})
        return self.add('meshes', {'name': name, 'primitives': primitives})

    def node(self, name, parent=None, **fields):
        node = self.add('nodes', {'name': name, **fields})
        if parent is None:
            self.json['scenes'][0]['nodes'].append(node)
        else:
            self.json['nodes'][parent].setdefault('children', []).append(node)
        return node

    def save(self, path):
        self.data += bytes(-len(self.data) % 4)
        self.json['buffers'] = [{'byteLength': len(self.data)}]
        text = json.dumps(self.json, separators=(',', ':')).encode()
        text += b' ' * (-len(text) % 4)
        path = Path(path)
        path.parent.mkdir(parents=True, exist_ok=True)
        path.write_bytes(struct.pack('<4sII', b'glTF', 2, 28 + len(text) + len(self.data))
                         + struct.pack('<I4s', len(text), b'JSON') + text
                         + struct.pack('<I4s', len(self.data), b'BIN\0') + self.data)
